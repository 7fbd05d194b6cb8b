/*
 * Tests the rich text editor in a real browser: what it does to existing HTML, to markup with
 * scripts, and to text the user types. `edit` mounts it with a starting text and returns the live
 * HTML value along with the text box. Tests then type through `write` or place the caret
 * themselves, and compare the emitted HTML with the original. An editor that is merely opened must
 * leave that HTML as it was.
 */
import { expect, test } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { h, nextTick, ref } from 'vue'
import { mount } from '@/navigation/mount'
import HtmlInput from './HtmlInput.vue'

async function edit(start: string) {
  const html = ref<string | undefined>(start)
  mount({
    render: () => h(HtmlInput, { modelValue: html.value, 'onUpdate:modelValue': value => (html.value = value) }),
  })
  const text = page.getByRole('textbox')
  // The editor fills its text box after mounting, so typing has to wait for its first child
  // element.
  await expect.poll(() => text.element().childElementCount).toBeGreaterThan(0)
  return { html, text }
}

/** Types at the end of the text. */
async function write(what: string) {
  const text = page.getByRole('textbox').element() as HTMLElement
  text.focus()
  // Selecting everything and collapsing to the end puts the caret behind the last character,
  // wherever focus had placed it.
  getSelection()!.selectAllChildren(text)
  getSelection()!.collapseToEnd()
  await userEvent.keyboard(what)
  await nextTick()
}

const desktop =
  '<p style="text-align: center;"><span style="color: rgb(255, 0, 0); font-size: 18px;">红字</span></p>' +
  '<table><tbody><tr><td>高压</td><td>1.8</td></tr></tbody></table>' +
  '<video src="https://files.example/a.mp4" controls=""></video><p>完</p>'

test('existing text keeps its colours, tables and videos, and is unchanged until edited', async () => {
  const { html } = await edit(desktop)
  // Mounting alone must not rewrite the HTML; the edit below is what makes the editor send its own
  // output.
  expect(html.value).toBe(desktop)
  await write('了')
  expect(html.value).toContain('完了')
  for (const kept of ['text-align: center', 'color: rgb(255, 0, 0)', 'font-size: 18px', '<td>1.8</td>', 'a.mp4"'])
    expect(html.value).toContain(kept)
  expect(html.value).not.toContain('--held')
})

const film = '<iframe class="ql-video" src="https://player.example/7" allowfullscreen="true"></iframe>'
const named =
  '<h2 class="ql-align-center" id="top">步骤</h2>' +
  `<p>看<span class="red" data-mark="1">红</span><span class="blue" data-mark="2">蓝</span>${film}后</p>` +
  '<p><a name="end"></a>尾</p>'

// Each row gives the text after which the caret is placed, the keys, and the one replacement
// expected in `named`. Enter after 蓝, for example, moves the video and 后 into a new div, and the
// rest must stay identical to the character.
test.each<[string, keys: string, correction: [before: string, after: string]]>([
  ['看', '{Delete}', ['<span class="red" data-mark="1">红</span>', '']],
  ['蓝', '着', ['蓝', '蓝着']],
  ['蓝', '{Enter}', [`${film}后</p>`, `</p><div>${film}后</div>`]],
  ['后', '{Backspace}', ['后', '']],
  ['尾', '{Backspace}声', ['尾', '声']],
  ['看', '{Shift>}{End}{/Shift}{Control>}xv{/Control}', ['后', '后<br>']],
])(
  'videos, anchors and attributes of other editors survive a correction after %s: %s',
  async (at, keys, correction) => {
    const { html, text } = await edit(named)
    const walker = document.createTreeWalker(text.element(), NodeFilter.SHOW_TEXT)
    // The condition does all the work: the walker stops on the text node whose whole content is
    // `at`, and `currentNode` then holds it for the caret.
    while (walker.nextNode()?.textContent !== at);
    ;(text.element() as HTMLElement).focus()
    getSelection()!.collapse(walker.currentNode, at.length)
    await userEvent.keyboard(keys)
    // With a string as pattern, `replace` changes the first match alone, so any other difference
    // fails the comparison.
    await expect.poll(() => html.value).toBe(named.replace(...correction))
  },
)

test.each([
  ['<img src="x" onerror="window.hit = 1">', /onerror/],
  ['<script>window.hit = 1</scr' + 'ipt><p>a</p>', /script/],
  ['<a href="javascript:window.hit = 1">a</a>', /javascript/],
  ['<svg onload="window.hit = 1"></svg><p>b</p>', /onload/],
  ['<iframe srcdoc="<script>parent.hit = 1</scr' + 'ipt>" src="javascript:parent.hit = 1"></iframe>', /script/],
  ['<iframe src="https://x.example"><img src="x" onerror="window.hit = 1"></iframe>', /onerror/],
  ['<object data="data:text/html,<script>parent.hit = 1</scr' + 'ipt>"><embed src="javascript:1"></object>', /script/],
])('scripts are removed from the editor and its output: %s', async (hostile, trace) => {
  const { html, text } = await edit(hostile)
  // The markup is checked twice, in the editor as drawn and in the HTML sent after an edit, since
  // either could still contain the script.
  expect(text.element().innerHTML).not.toMatch(trace)
  await write('c')
  expect(html.value).toContain('c')
  expect(html.value).not.toMatch(trace)
  // The samples set `hit` on the window when they run, so its absence shows that none did.
  expect('hit' in window).toBe(false)
})

test('a text stays inside the editor, whatever its styles', async () => {
  await edit('<p style="position: fixed; inset: 0; z-index: 9999; background: red">a</p>')
  // The paragraph asks to cover the whole window. A point 10 pixels inside the bold button must
  // still hit a button, not the text.
  const { x, y } = page.getByRole('button', { name: '加粗' }).element().getBoundingClientRect()
  expect(document.elementFromPoint(x + 10, y + 10)!.closest('button')).not.toBeNull()
})

test('buttons format the text, and the last step can be undone', async () => {
  const { html } = await edit('')
  await write('清洗')
  await page.getByRole('button', { name: '列表' }).click()
  expect(html.value).toMatch(/<ul><li>.*清洗/)
  await page.getByRole('button', { name: '清空' }).click()
  expect(html.value).not.toContain('清洗')
  // Undo takes back the clearing as one step and brings the typed text back.
  await page.getByRole('button', { name: '撤销' }).click()
  expect(html.value).toContain('清洗')
})

test('a tapped picture is unchanged, and text can be typed beside it', async () => {
  const picture = '<p>前<img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" width="40" height="40"></p>'
  const { html, text } = await edit(picture)
  await userEvent.click(text.element().querySelector('img')!)
  await nextTick()
  // Tapping the picture may select it, but no trace of that may reach the HTML.
  expect(html.value).toBe(picture)
  await userEvent.keyboard('后')
  await expect.poll(() => html.value).toContain('后')
})

test('bold that was switched off stays off on the next line', async () => {
  const { html, text } = await edit('')
  const bold = page.getByRole('button', { name: '加粗' })
  ;(text.element() as HTMLElement).focus()
  // Nothing is selected yet, so bold applies to what is typed next.
  await bold.click()
  await userEvent.keyboard('标题')
  await bold.click()
  await userEvent.keyboard('{Enter}正文{Enter}完')
  await nextTick()
  // Enter starts a new div, and neither of the later lines may pick up the bold of the first.
  expect(html.value).toBe('<div><b>标题</b></div><div>正文</div><div>完</div>')
})
