import { type Component, inject, type InjectionKey, markRaw, provide, shallowReactive } from 'vue'
import { type Reply, succeeded } from '@/api/request'
import { stored } from '@/api/stored'
import { leave, noteDone, usePage } from '@/navigation/stack'
import { tell } from '@/ui/ask'
import { confirm, confirmRemoval } from '@/ui/dialogs'
import { showToast } from '@/ui/toast'
import { sendOnce } from '@/ui/unheard'
import { type About, endIfSent, type Work } from '@/ui/work'
import { actOn } from './record'
import TextSheet from './TextSheet.vue'

/** Something that can be done with a record. */
export interface Action<Subject> {
  text: string | ((subject: Subject) => string)
  /** What the phone remembers it by, where its text says what to do next. */
  name?: (subject: Subject) => string
  /** By the state of the record and the rights of the user; without it, always. Undefined while nobody can tell. */
  offered?: (subject: Subject) => boolean | undefined
  run: (subject: Subject, means: Means) => unknown
  look?: 'main' | 'danger' | 'warning'
}

/** What one piece of work is done with. */
export interface Means {
  /**
   * Sends one thing at a time, tells the answer and loads the record anew: after a refusal too, since often somebody
   * else was quicker. What was taken closes the sheet. Says whether it was taken.
   */
  submit: (send: () => Promise<Reply>) => Promise<boolean>
  /** Loads the record anew after something was done on another page. */
  changed: () => unknown
  /**
   * Opens a sheet, which gets the record as `subject`, the `work` and `submit`. It stays until the server took what it
   * sent.
   */
  show: (sheet: Component, props?: object) => void
}

/** What lies over the page, drawn by `ActionSheets`. */
interface OpenSheet {
  is: Component
  props?: object
  subject: unknown
  work: Work
  submit: Means['submit']
  /** Whether a record still offers what opened it. */
  offered?: (subject: never) => boolean | undefined
  /** It does not any more: what was typed stays to be read, and is not sent. */
  isOver?: boolean
  /** A new one starts empty. */
  key: number
}

export interface Tools {
  /** The record that they are about. */
  about: About
  /** Something is being sent. */
  busy: boolean
  /** Something was done, and the record has not loaded anew since: what it offers may be done already. */
  readonly outdated: boolean
  /** The button that was tapped last. */
  tapped?: object
  sheet?: OpenSheet
  open: boolean
  close: () => void
  /** Begins a piece of work with a record, as the text of its button says. */
  begin: (work: Work, subject?: unknown, offered?: OpenSheet['offered']) => Means
}

const toolsKey: InjectionKey<Tools | undefined> = Symbol('tools')

interface Settings {
  /** What follows when something was done, instead of loading anew: the page closes, or whatever else. */
  done?: 'leave' | (() => unknown)
  /** The same when it was done on a page of its own. */
  doneElsewhere?: () => unknown
}

const BUSY = '正在提交中，请稍后'
const REFRESHING = '正在刷新，请稍后再试'

/** Why the user cannot go on to another record yet. */
export const reasonToWait = ({ busy, outdated }: Tools) => (busy ? BUSY : outdated ? REFRESHING : undefined)

/** What can be done with a record, or with the rows of a list: `source` loads anew after it. */
export function useActions(
  about: About,
  source: { reload: (how?: 'silent') => unknown; loading?: boolean },
  { done, doneElsewhere }: Settings = {},
): Tools {
  const page = usePage()
  let opened = 0
  actOn(source)
  // The answer to what was done is to be read: what follows tells nothing.
  const reload = () => source.reload('silent')
  const goOn = done === 'leave' ? () => leave(page) : (done ?? reload)

  async function submit(work: Work, send: () => Promise<Reply>) {
    const isOver = tools.sheet?.work === work && tools.sheet.isOver
    if (tools.busy || isOver) {
      showToast(isOver ? OVER : BUSY)
      return false
    }
    tools.busy = true
    const reply = await sendOnce(work, send).finally(() => (tools.busy = false))
    if (!reply) return false
    const taken = succeeded(reply)
    tell(reply)
    if (taken && tools.sheet?.work === work) close()
    if (taken || reply.unheard) noteDone(page)
    await (taken ? goOn() : reload())
    return taken
  }

  function close() {
    tools.open = false
  }

  function begin(work: Work, subject?: unknown, offered?: OpenSheet['offered']): Means {
    tools.tapped = undefined
    const means: Means = {
      submit: send => submit(work, send),
      changed: doneElsewhere ?? goOn,
      show(sheet, props) {
        tools.sheet = { is: markRaw(sheet), props, subject, work, submit: means.submit, offered, key: ++opened }
        tools.open = true
      },
    }
    return means
  }

  const tools: Tools = shallowReactive<Tools>({
    about,
    busy: false,
    get outdated() {
      return !!(page.acted && source.loading)
    },
    open: false,
    close,
    begin,
  })
  provide(toolsKey, tools)
  return tools
}

/** For panels and sheets: the tools of the page or list that they stand on; undefined on a page that only shows. */
export const pageTools = () => inject(toolsKey, undefined)

/** For a part of a page in which nothing can be done. */
export const withoutTools = () => provide(toolsKey, undefined)

/** What is offered for a record now, ready to be drawn. */
export const offeredFor = <Subject>(subject: Subject, table: Action<Subject>[]) =>
  table
    .filter(({ offered }) => !offered || offered(subject))
    .map(action => ({ ...action, text: typeof action.text === 'string' ? action.text : action.text(subject) }))

export type Offered<Subject> = ReturnType<typeof offeredFor<Subject>>[0]

/** Does what was tapped. */
export function begin<Subject>(
  { text, name, offered, run }: Offered<Subject>,
  subject: Subject,
  tools: Tools,
  about: About = tools.about,
) {
  if (tools.outdated) return showToast(REFRESHING)
  return run(subject, tools.begin([name?.(subject) ?? text, ...about], subject, offered))
}

/** What the sheet says of a record that has changed under it. */
export const OVER = '记录状态已变更，请关闭后重新查看'

/**
 * A record has loaded anew. An open sheet goes on with it, unless somebody else was quicker: then it says so, and sends
 * nothing. What nobody answered and is not offered any more was done after all.
 */
export function follow<Subject>(subject: Subject, table: Action<Subject>[], tools: Tools, about: About = tools.about) {
  // Without the rights nobody can tell. As long as something is on its way, another look at the record follows.
  const isSure = stored.using && !tools.busy
  const isOver = (offered: OpenSheet['offered']) => !!isSure && offered?.(subject as never) === false
  const deedOf = ({ text, name }: Action<Subject>) => name?.(subject) ?? (typeof text === 'string' ? text : undefined)
  const over = table.filter(({ offered }) => isOver(offered)).map(deedOf)
  const going = table.filter(({ offered }) => !isOver(offered)).map(deedOf)
  for (const deed of over) if (deed && !going.includes(deed)) void endIfSent([deed, ...about])

  const { sheet } = tools
  if (!sheet || !isAbout(sheet.work, about)) return
  if (!isOver(sheet.offered)) tools.sheet = { ...sheet, subject, isOver: false }
  else if (tools.open) void endSheet(tools, sheet)
}

async function endSheet(tools: Tools, sheet: OpenSheet) {
  if (await endIfSent(sheet.work)) tools.close()
  else if (tools.sheet === sheet) tools.sheet = { ...sheet, isOver: true }
}

const isAbout = ([, ...record]: Work, about: About) => record.join() === about.join()

type Run<Subject> = Action<Subject>['run']
type Send<Subject> = (subject: Subject) => Promise<Reply>

/** Sends at once. */
export const sends =
  <Subject>(send: Send<Subject>): Run<Subject> =>
  (subject, { submit }) =>
    submit(() => send(subject))

/** Sends after a yes. */
export const confirms =
  <Subject>(question: string | ((subject: Subject) => string), send: Send<Subject>, title?: string): Run<Subject> =>
  async (subject, { submit }) => {
    const message = typeof question === 'string' ? question : question(subject)
    if (await confirm(message, title ? { title } : {})) await submit(() => send(subject))
  }

/** Deletes after a yes. */
export const removes =
  <Subject>(send: Send<Subject>, question?: string, title = '温馨提示'): Run<Subject> =>
  async (subject, { submit }) => {
    if (await confirmRemoval(question, title)) await submit(() => send(subject))
  }

/** Leaves the rest to a sheet. */
export const shows =
  <Subject>(sheet: Component, props?: (subject: Subject) => object): Run<Subject> =>
  (subject, { show }) =>
    show(sheet, props?.(subject))

/** Sends a text. `missing` is told when there must be one. */
export const asks = <Subject>(
  title: string,
  send: (subject: Subject, text: string) => Promise<Reply>,
  missing?: string,
): Run<Subject> => shows(TextSheet, subject => ({ title, missing, send: (text: string) => send(subject, text) }))
