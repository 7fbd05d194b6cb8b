/*
 * Feeds raw `input` events to a mounted text box, to check its cleaning of pasted direction marks
 * against text, model and caret.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import { mount } from '@/navigation/mount'
import TextInput from './TextInput.vue'

test('invisible marks are removed without moving the caret, but not while composing', () => {
  const text = ref<string | number>()
  mount({ render: () => h(TextInput, { modelValue: text.value, 'onUpdate:modelValue': now => (text.value = now) }) })
  const box = page.getByRole('textbox').element() as HTMLTextAreaElement
  function write(value: string, caret: number, isComposing = false) {
    box.value = value
    box.setSelectionRange(caret, caret)
    box.dispatchEvent(new InputEvent('input', { isComposing }))
  }
  write('李\u202D139\u202C会计', 6)
  // Both marks lie before caret 6, so it moves to 4, still behind the 9. Nothing is awaited:
  // cleaning must finish within the event.
  expect([text.value, box.selectionEnd]).toEqual(['李139会计', 4])
  write('李\u202D139\u202Ch会计', 7, true)
  expect(box.value).toBe('李\u202D139\u202Ch会计')
})
