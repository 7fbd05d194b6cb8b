import DOMPurify, { type Config } from 'dompurify'

export const settings: Config = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  FORBID_ATTR: ['id', 'name', 'class'],
}
// Set once instead of for every text. Node has no DOM, so nothing can be set there.
if (DOMPurify.isSupported) DOMPurify.setConfig(settings)

/** Sanitizes HTML from outside: no scripts, styles or form controls. */
export const cleanHtml = (html: string): string => DOMPurify.sanitize(html)

/**
 * Returns sanitized HTML as nodes of this page, without videos, which would play unseen, and without pictures that are
 * only on another computer.
 */
export function cleanNodes(html: string): DocumentFragment {
  const template = document.createElement('template')
  template.innerHTML = cleanHtml(html)
  for (const part of template.content.querySelectorAll('img:not([src]), video, audio')) part.remove()
  return document.importNode(template.content, true)
}
