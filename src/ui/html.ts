import DOMPurify, { type Config } from 'dompurify'

const settings: Config = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  FORBID_ATTR: ['id', 'name', 'class'],
}

/** A text with markup from outside, without anything that could act. */
export const cleanHtml = (html: string): string => DOMPurify.sanitize(html, settings)

/** The same as nodes of this page. Pictures that lie on the computer they were copied from are left behind. */
export function cleanNodes(html: string): DocumentFragment {
  const clean = DOMPurify.sanitize(html, { ...settings, RETURN_DOM_FRAGMENT: true }) as DocumentFragment
  const nodes = document.importNode(clean, true)
  for (const picture of nodes.querySelectorAll('img:not([src])')) picture.remove()
  return nodes
}
