import DOMPurify, { type Config } from 'dompurify'

export const sanitizerSettings: Config = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  FORBID_ATTR: ['id', 'name', 'class'],
}
// Set once instead of for every text. DOMPurify needs a DOM, which Node doesn't have.
if (DOMPurify.isSupported) DOMPurify.setConfig(sanitizerSettings)

/** Sanitizes HTML from outside: no scripts, style sheets or form controls. Inline styles stay. */
export const cleanHtml = (html: string): string => DOMPurify.sanitize(html)

/**
 * Returns sanitized HTML as nodes of this page. Leaves out videos, which would play unseen, and pictures without an
 * address, such as those pasted from files on a computer.
 */
export function cleanNodes(html: string): DocumentFragment {
  const template = document.createElement('template')
  template.innerHTML = cleanHtml(html)
  for (const element of template.content.querySelectorAll('img:not([src]), video, audio')) element.remove()
  return document.importNode(template.content, true)
}
