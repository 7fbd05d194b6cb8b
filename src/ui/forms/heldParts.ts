import DOMPurify, { type Config } from 'dompurify'
import { settings } from '@/ui/html'
import videoPicture from '@/ui/media/video_default_img.svg'
import anchorPicture from './anchor.svg'

/**
 * The editor can't handle videos, link targets, or the classes, ids and names that other editors rely on. They are kept
 * here while the user writes, and never get into the page, where a video would load and an id could clash with the
 * app's own.
 *
 * A number in an element's style refers to what is kept for it. The editor keeps styles when it splits an element, and
 * joins two elements only if their styles are the same.
 */
const held = new Map<number, Element | Attr[]>()
const HELD = /--held: ?(\d+); ?/

/** Starts with the current time, so that text copied before a restart refers to nothing kept now. */
let latest = Date.now()

function hold(what: Element | Attr[]) {
  held.set(++latest, what)
  return `--held:${latest};`
}

const EMBEDS = 'video, audio, iframe, embed, object'
const ANCHORS = 'a:is([id], [name]):empty'
const isHeldAttribute = ({ name }: Attr) => /^(class|id|name|target|data-.*)$/.test(name)

const cleaner = DOMPurify()
const whole = {
  ...settings,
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
  text.content.append(cleaner.sanitize(html, whole) ?? '')
  // The editor would split these.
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

/** Returns the editor's HTML with everything that was kept back in its place. */
export function restoreParts(html: string): string {
  const text = document.createElement('template')
  text.innerHTML = html
  // Classes in the editor's HTML are its own, since those of the text are kept separately.
  for (const part of text.content.querySelectorAll('[class]')) part.removeAttribute('class')
  for (const part of text.content.querySelectorAll('[style*="--held"]')) {
    const style = part.getAttribute('style')!
    const own = held.get(Number(HELD.exec(style)?.[1]))
    if (own instanceof Element) part.replaceWith(own.cloneNode(true))
    else if (own) {
      part.setAttribute('style', style.replace(HELD, ''))
      if (!part.getAttribute('style')) part.removeAttribute('style')
      for (const attribute of own) part.setAttributeNode(attribute.cloneNode() as Attr)
    }
  }
  return text.innerHTML
}
