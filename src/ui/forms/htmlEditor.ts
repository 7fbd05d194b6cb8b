import Squire from 'squire-rte'
import { cleanNodes } from '@/ui/html'
import { holdParts, restoreParts } from './heldParts'

/** A new line takes over the formats of the line above, except those that the user has switched off at its end. */
class Editor extends Squire {
  override splitBlock(...args: Parameters<Squire['splitBlock']>) {
    const missingFormats = ['B', 'I', 'U'].filter(tag => !this.hasFormat(tag))
    super.splitBlock(...args)
    for (const tag of missingFormats) if (this.hasFormat(tag)) this.changeFormat(null, { tag })
    return this
  }
}

/** Creates an HTML editor. Parts that it can't handle are put back when the text is read. */
export function createEditor(container: HTMLElement, html: string, changed: () => void) {
  const editor = new Editor(container, { sanitizeToDOMFragment: cleanNodes })

  editor.setHTML(holdParts(html))
  editor.addEventListener('input', changed)
  // Otherwise a tapped picture gets resize handles, which close the keyboard.
  container.addEventListener('click', event => {
    if (!(event.target instanceof HTMLImageElement)) return
    event.stopPropagation()
    const afterPicture = document.createRange()
    afterPicture.setStartAfter(event.target)
    editor.setSelection(afterPicture).focus()
  })

  return {
    // Already sanitized on its way in.
    read: () => restoreParts(editor.getHTML()),
    write: (html: string) => editor.setHTML(holdParts(html)),
    destroy: () => editor.destroy(),
    /** Reports the tags around the cursor. */
    onPath: (callback: (tags: string[]) => void) =>
      editor.addEventListener('pathChange', () =>
        callback(
          editor
            .getPath()
            .toLowerCase()
            .split(/[^a-z]+/),
        ),
      ),
    /** Reports pictures that are pasted without text. */
    onPictures: (callback: (pictures: File[]) => void) =>
      editor.addEventListener('pasteImage', event =>
        callback([...(event as CustomEvent<{ clipboardData: DataTransfer }>).detail.clipboardData.files]),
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
      all.selectNodeContents(container)
      editor.setSelection(all).insertHTML('')
    },
    undo: () => editor.undo(),
    redo: () => editor.redo(),
  }
}

export type HtmlEditor = ReturnType<typeof createEditor>
