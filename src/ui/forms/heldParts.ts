import DOMPurify, { type Config } from 'dompurify'
import { settings } from '@/ui/html'
import videoPicture from '@/ui/media/video_default_img.svg'
import anchorPicture from './anchor.svg'

/**
 * An editor cannot hold all that belongs to a text: films, places that links lead to, and the names by which styles and
 * other editors know its parts. They wait here while one writes. None of it gets into the page, where a film would load
 * and a name could stand for one of the app's own.
 *
 * A number in the style of a part says what waits for it. The editor keeps styles when it divides a part, and joins two
 * parts only when their styles are the same.
 */
const held = new Map<number, Element | Attr[]>()
const HELD = /--held: ?(\d+); ?/

/** Goes on from the time: what was copied before the app started means nothing that is held now. */
let latest = Date.now()

function hold(what: Element | Attr[]) {
  held.set(++latest, what)
  return `--held:${latest};`
}

const FILMS = 'video, audio, iframe, embed, object'
const ANCHORS = 'a:is([id], [name]):empty'
const isName = ({ name }: Attr) => /^(class|id|name|target|data-.*)$/.test(name)

const cleaner = DOMPurify()
const whole = {
  ...settings,
  FORBID_ATTR: [],
  ADD_TAGS: ['iframe', 'embed', 'object'],
  ADD_ATTR: ['target', 'data', 'allow', 'allowfullscreen', 'frameborder', 'referrerpolicy', 'sandbox', 'scrolling'],
  // Names may be those of the page's own things, since none gets there.
  SANITIZE_DOM: false,
  RETURN_DOM_FRAGMENT: true,
} satisfies Config
// No browser shows it, and text there becomes markup as soon as it stands elsewhere.
cleaner.addHook('beforeSanitizeElements', node => {
  if (node.nodeName === 'IFRAME') node.textContent = ''
})

/** A text for the editor, with pictures in the place of what it cannot show. */
export function holdParts(html: string): string {
  const text = document.createElement('template')
  text.content.append(cleaner.sanitize(html, whole) ?? '')
  // The editor would take these apart.
  for (const centred of text.content.querySelectorAll('center')) {
    const block = document.createElement('div')
    block.align = 'center'
    block.append(...centred.childNodes)
    centred.replaceWith(block)
  }
  for (const part of text.content.querySelectorAll(`${FILMS}, ${ANCHORS}`)) {
    if (part.parentElement?.closest(FILMS)) continue
    const picture = document.createElement('img')
    if (part.matches(FILMS)) Object.assign(picture, { src: videoPicture, alt: '视频', width: 120 })
    else Object.assign(picture, { src: anchorPicture, alt: '锚点' })
    picture.setAttribute('style', hold(part))
    part.replaceWith(picture)
  }
  for (const part of text.content.querySelectorAll('*')) {
    const names = [...part.attributes].filter(isName)
    if (!names.length) continue
    for (const name of names) part.removeAttributeNode(name)
    part.setAttribute('style', hold(names) + (part.getAttribute('style') ?? ''))
  }
  return text.innerHTML
}

/** The text from the editor, with everything that was held back in its place. */
export function restoreParts(html: string): string {
  const text = document.createElement('template')
  text.innerHTML = html
  // The text's own classes are held: these are the editor's.
  for (const part of text.content.querySelectorAll('[class]')) part.removeAttribute('class')
  for (const part of text.content.querySelectorAll('[style*="--held"]')) {
    const style = part.getAttribute('style')!
    const own = held.get(Number(HELD.exec(style)?.[1]))
    if (own instanceof Element) part.replaceWith(own.cloneNode(true))
    else if (own) {
      part.setAttribute('style', style.replace(HELD, ''))
      if (!part.getAttribute('style')) part.removeAttribute('style')
      for (const name of own) part.setAttributeNode(name.cloneNode() as Attr)
    }
  }
  return text.innerHTML
}
