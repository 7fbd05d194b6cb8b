import DOMPurify, { type Config } from 'dompurify'

const settings: Config = {
  USE_PROFILES: { html: true },
  FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'dialog'],
  FORBID_ATTR: ['id', 'name', 'class'],
}

/** A text with markup from outside, without anything that could act. */
export const cleanHtml = (html: string): string => DOMPurify.sanitize(html, settings)

/** The same as nodes of this page. */
export const cleanNodes = (html: string): DocumentFragment =>
  document.importNode(DOMPurify.sanitize(html, { ...settings, RETURN_DOM_FRAGMENT: true }) as DocumentFragment, true)
