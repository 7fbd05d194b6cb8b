import DOMPurify, { type Config } from 'dompurify'

export const settings: Config = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  FORBID_ATTR: ['id', 'name', 'class'],
}
// Read once and not for each of a hundred texts. Without a browser there is nothing to set.
if (DOMPurify.isSupported) DOMPurify.setConfig(settings)

/** A text with markup from outside, without anything that could act. */
export const cleanHtml = (html: string): string => DOMPurify.sanitize(html)

/**
 * Cleaned markup as nodes of this page. Pictures that lie on the computer they were copied from are left behind, and so
 * are films, which would play unseen.
 */
export function cleanNodes(html: string): DocumentFragment {
  const template = document.createElement('template')
  template.innerHTML = cleanHtml(html)
  for (const part of template.content.querySelectorAll('img:not([src]), video, audio')) part.remove()
  return document.importNode(template.content, true)
}
