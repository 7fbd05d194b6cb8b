import Squire from 'squire-rte'
import { cleanHtml, cleanNodes } from '@/ui/html'
import videoPicture from '@/ui/media/video_default_img.svg'

/** A new line goes on as the one above it ended: what was switched off there stays off. */
class Editor extends Squire {
  override splitBlock(...split: Parameters<Squire['splitBlock']>) {
    const marks = ['B', 'I', 'U'].filter(tag => !this.hasFormat(tag))
    super.splitBlock(...split)
    for (const tag of marks) if (this.hasFormat(tag)) this.changeFormat(null, { tag })
    return this
  }
}

/**
 * The editor of a text with markup. Films cannot be written around, so a picture stands for each while one writes;
 * `read` puts them back.
 */
export function createEditor(place: HTMLElement, html: string, changed: () => void) {
  const films: string[] = []
  const editor = new Editor(place, { sanitizeToDOMFragment: cleanNodes })

  function hideFilms(html: string) {
    const text = document.createElement('template')
    text.innerHTML = cleanHtml(html)
    for (const film of text.content.querySelectorAll('video')) {
      const picture = Object.assign(new Image(), { src: videoPicture, alt: '视频' })
      picture.dataset.film = String(films.push(film.outerHTML) - 1)
      film.replaceWith(picture)
    }
    return text.innerHTML
  }

  function read() {
    const text = document.createElement('template')
    text.innerHTML = cleanHtml(editor.getHTML())
    for (const picture of text.content.querySelectorAll<HTMLElement>('img[data-film]')) {
      const film = films[Number(picture.dataset.film)]
      if (film) picture.outerHTML = film
    }
    return text.innerHTML
  }

  editor.setHTML(hideFilms(html))
  editor.addEventListener('input', changed)
  // The handles that a tapped picture gets else would take away the keyboard.
  place.addEventListener('click', event => {
    if (!(event.target instanceof HTMLImageElement)) return
    event.stopPropagation()
    const behind = document.createRange()
    behind.setStartAfter(event.target)
    editor.setSelection(behind).focus()
  })

  return {
    read,
    write: (html: string) => editor.setHTML(hideFilms(html)),
    destroy: () => editor.destroy(),
    /** Hears at which kinds of text the cursor stands. */
    onPath: (heard: (tags: string[]) => void) =>
      editor.addEventListener('pathChange', () =>
        heard(
          editor
            .getPath()
            .toLowerCase()
            .split(/[^a-z]+/),
        ),
      ),
    /** Hears of pictures that are pasted by themselves. */
    onPictures: (heard: (pictures: File[]) => void) =>
      editor.addEventListener('pasteImage', event =>
        heard([...(event as CustomEvent<{ clipboardData: DataTransfer }>).detail.clipboardData.files]),
      ),
    bold: () => (editor.hasFormat('b') ? editor.removeBold() : editor.bold()),
    italic: () => (editor.hasFormat('i') ? editor.removeItalic() : editor.italic()),
    underline: () => (editor.hasFormat('u') ? editor.removeUnderline() : editor.underline()),
    list: () => (editor.hasFormat('ul') ? editor.removeList() : editor.makeUnorderedList()),
    numbers: () => (editor.hasFormat('ol') ? editor.removeList() : editor.makeOrderedList()),
    divider: () => editor.insertHTML('<hr>'),
    insertText: (text: string) => editor.insertPlainText(text, false),
    insertPicture: (src: string) => editor.insertImage(src, { alt: '图像' }),
    plain: () => editor.removeAllFormatting(),
    clear() {
      const all = document.createRange()
      all.selectNodeContents(place)
      editor.setSelection(all).insertHTML('')
    },
    undo: () => editor.undo(),
    redo: () => editor.redo(),
  }
}

export type HtmlEditor = ReturnType<typeof createEditor>
