import DOMPurify, { type Config } from 'dompurify'
import { sanitizerSettings } from '@/ui/html'
import videoPicture from '@/ui/media/video_default_img.svg'
import anchorPicture from './anchor.svg'

/**
 * The parts of a text that the editor can't handle: videos, link targets, and the classes, ids and names that other
 * editors rely on. They are held here while the user writes, and never get into the page, where a video would load and
 * an id could clash with the app's own.
 *
 * A number in an element's style refers to what is held for it. The editor keeps styles when it splits an element, and
 * joins two elements only if their styles are the same.
 */
const held = new Map<number, Element | Attr[]>()
const HELD = /--held: ?(\d+); ?/

/** Starts with the current time, so that text copied before a restart refers to nothing held now. */
let lastNumber = Date.now()

/** Holds a part, and returns the style that refers to it. */
function hold(part: Element | Attr[]) {
  held.set(++lastNumber, part)
  return `--held:${lastNumber};`
}

const EMBEDS = 'video, audio, iframe, embed, object'
const ANCHORS = 'a:is([id], [name]):empty'
const isHeldAttribute = ({ name }: Attr) => /^(class|id|name|target|data-.*)$/.test(name)

const cleaner = DOMPurify()
const lenientSettings = {
  ...sanitizerSettings,
  FORBID_ATTR: [],
  ADD_TAGS: ['iframe', 'embed', 'object'],
  ADD_ATTR: ['target', 'data', 'allow', 'allowfullscreen', 'frameborder', 'referrerpolicy', 'sandbox', 'scrolling'],
  // Allows ids that clash with the page's own, since they never get there.
  SANITIZE_DOM: false,
  RETURN_DOM_FRAGMENT: true,
} satisfies Config
// Browsers never show the text in an iframe, but it would become markup anywhere else.
cleaner.addHook('beforeSanitizeElements', node => {
  if (node.nodeName === 'IFRAME') node.textContent = ''
})

/** Returns HTML for the editor, with placeholder pictures for what it can't show. */
export function holdParts(html: string): string {
  const text = document.createElement('template')
  text.content.append(cleaner.sanitize(html, lenientSettings) ?? '')
  // The editor would split a `center` element.
  for (const centred of text.content.querySelectorAll('center')) {
    const block = document.createElement('div')
    block.align = 'center'
    block.append(...centred.childNodes)
    centred.replaceWith(block)
  }
  for (const part of text.content.querySelectorAll(`${EMBEDS}, ${ANCHORS}`)) {
    if (part.parentElement?.closest(EMBEDS)) continue
    const picture = document.createElement('img')
    if (part.matches(EMBEDS)) Object.assign(picture, { src: videoPicture, alt: '视频', width: 120 })
    else Object.assign(picture, { src: anchorPicture, alt: '锚点' })
    picture.setAttribute('style', hold(part))
    part.replaceWith(picture)
  }
  for (const part of text.content.querySelectorAll('*')) {
    const attributes = [...part.attributes].filter(isHeldAttribute)
    if (!attributes.length) continue
    for (const attribute of attributes) part.removeAttributeNode(attribute)
    part.setAttribute('style', hold(attributes) + (part.getAttribute('style') ?? ''))
  }
  return text.innerHTML
}

/** Returns the editor's HTML, and puts what was held for it back into its place. */
export function restoreParts(html: string): string {
  const text = document.createElement('template')
  text.innerHTML = html
  // Classes in the editor's HTML are its own, since those of the text are held separately.
  for (const part of text.content.querySelectorAll('[class]')) part.removeAttribute('class')
  for (const part of text.content.querySelectorAll('[style*="--held"]')) {
    const style = part.getAttribute('style')!
    const heldPart = held.get(Number(HELD.exec(style)?.[1]))
    if (heldPart instanceof Element) part.replaceWith(heldPart.cloneNode(true))
    else if (heldPart) {
      part.setAttribute('style', style.replace(HELD, ''))
      if (!part.getAttribute('style')) part.removeAttribute('style')
      for (const attribute of heldPart) part.setAttributeNode(attribute.cloneNode() as Attr)
    }
  }
  return text.innerHTML
}
