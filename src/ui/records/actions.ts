import { type Component, inject, type InjectionKey, markRaw, provide, shallowReactive } from 'vue'
import { type Reply, succeeded } from '@/api/request'
import { stored } from '@/api/stored'
import { leave, markActed, usePage } from '@/navigation/stack'
import { tell } from '@/ui/ask'
import { confirm, confirmRemoval } from '@/ui/dialogs'
import { showToast } from '@/ui/toast'
import { sendOnce } from '@/ui/sendOnce'
import { type About, endIfSent, type Work } from '@/ui/work'
import { markAsMain } from './record'
import TextSheet from './TextSheet.vue'

/** An action on a record. */
export interface Action<Subject> {
  text: string | ((subject: Subject) => string)
  /** The action's name in its piece of work, if the text doesn't identify it. */
  name?: (subject: Subject) => string
  /** Whether the record's state and the user's rights allow it; by default always. Undefined while that is unknown. */
  offered?: (subject: Subject) => boolean | undefined
  run: (subject: Subject, context: ActionContext) => unknown
  look?: 'main' | 'danger' | 'warning'
}

/** The second argument of an action's `run`. */
export interface ActionContext {
  /**
   * Sends one request at a time, shows the answer and reloads the record, even after a refusal, as others may have been
   * quicker. Success closes the sheet. Returns whether it succeeded.
   */
  submit: (send: () => Promise<Reply>) => Promise<boolean>
  /** Call this after something was done on another page: it reloads the record, or runs `doneElsewhere` or `done`. */
  changed: () => unknown
  /**
   * Opens a sheet, which gets the record as `subject`, the `work` and `submit`. It stays until the server accepts its
   * input.
   */
  show: (sheet: Component, props?: object) => void
}

/** The sheet over the page, drawn by `ActionSheets`. */
interface OpenSheet {
  is: Component
  props?: object
  subject: unknown
  work: Work
  submit: ActionContext['submit']
  /** Whether the record still offers the sheet's action. */
  offered?: (subject: never) => boolean | undefined
  /** The action is no longer offered: input stays readable, but can't be sent. */
  isOver?: boolean
  /** A new key for each sheet, so that it starts empty. */
  key: number
}

/** Shared by the actions on a record or a list's rows: whether one is being sent, and their sheet. */
export interface Tools {
  /** The record that the actions are about. */
  about: About
  /** Whether something is being sent. */
  busy: boolean
  /** Something was done and the record has not reloaded yet, so its actions may be out of date. */
  readonly outdated: boolean
  /** The button that was tapped last. */
  tapped?: object
  sheet?: OpenSheet
  /** Whether the sheet is open. A closed one remains until the next opens, so that it can slide out. */
  open: boolean
  close: () => void
  /** Begins a piece of work on a record, named after its button. */
  begin: (work: Work, subject?: unknown, offered?: OpenSheet['offered']) => ActionContext
}

const toolsKey: InjectionKey<Tools | undefined> = Symbol('tools')

interface Settings {
  /** Runs after a successful action instead of a reload; `leave` closes the page. */
  done?: 'leave' | (() => unknown)
  /** The same after something was done on another page. */
  doneElsewhere?: () => unknown
}

const BUSY = '正在提交中，请稍后'
const REFRESHING = '正在刷新，请稍后再试'

/** Returns why the user can't go on to another record yet. */
export const reasonToWait = ({ busy, outdated }: Tools) => (busy ? BUSY : outdated ? REFRESHING : undefined)

/** Provides what the actions on a page share. By default, `source` reloads after each action. */
export function useActions(
  about: About,
  source: { reload: (how?: 'silent') => unknown; loading?: boolean },
  { done, doneElsewhere }: Settings = {},
): Tools {
  const page = usePage()
  let sheetCount = 0
  markAsMain(source)
  // Silent, since the user is still reading the answer to the action.
  const reload = () => source.reload('silent')
  const afterSuccess = done === 'leave' ? () => leave(page) : (done ?? reload)

  async function submit(work: Work, send: () => Promise<Reply>) {
    const isOver = tools.sheet?.work === work && tools.sheet.isOver
    if (tools.busy || isOver) {
      showToast(isOver ? STATE_CHANGED : BUSY)
      return false
    }
    tools.busy = true
    const reply = await sendOnce(work, send).finally(() => (tools.busy = false))
    if (!reply) return false
    const isAccepted = succeeded(reply)
    tell(reply)
    if (isAccepted && tools.sheet?.work === work) close()
    if (isAccepted || reply.unanswered) markActed(page)
    await (isAccepted ? afterSuccess() : reload())
    return isAccepted
  }

  function close() {
    tools.open = false
  }

  function begin(work: Work, subject?: unknown, offered?: OpenSheet['offered']): ActionContext {
    tools.tapped = undefined
    const context: ActionContext = {
      submit: send => submit(work, send),
      changed: doneElsewhere ?? afterSuccess,
      show(sheet, props) {
        tools.sheet = { is: markRaw(sheet), props, subject, work, submit: context.submit, offered, key: ++sheetCount }
        tools.open = true
      },
    }
    return context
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

/** For panels and sheets: returns the tools of their page or list; undefined if that is read-only. */
export const pageTools = () => inject(toolsKey, undefined)

/** Makes a part of a page read-only. */
export const withoutTools = () => provide(toolsKey, undefined)

/** Returns the actions that a record offers now, with their texts. */
export const offeredFor = <Subject>(subject: Subject, table: Action<Subject>[]) =>
  table
    .filter(({ offered }) => !offered || offered(subject))
    .map(action => ({ ...action, text: typeof action.text === 'string' ? action.text : action.text(subject) }))

export type Offered<Subject> = ReturnType<typeof offeredFor<Subject>>[0]

/** Runs a tapped action. */
export function runAction<Subject>(
  { text, name, offered, run }: Offered<Subject>,
  subject: Subject,
  tools: Tools,
  about: About = tools.about,
) {
  if (tools.outdated) return showToast(REFRESHING)
  return run(subject, tools.begin([name?.(subject) ?? text, ...about], subject, offered))
}

/** The message in a sheet whose action is no longer offered. */
export const STATE_CHANGED = '记录状态已变更，请关闭后重新查看'

/**
 * Updates what depends on a reloaded record. An open sheet continues, unless its action is no longer offered: then it
 * says so and can't send. If such an action got no answer, it must have succeeded.
 */
export function afterReload<Subject>(
  subject: Subject,
  table: Action<Subject>[],
  tools: Tools,
  about: About = tools.about,
) {
  // The actions on offer are unknown until the rights have loaded. While something is being sent, another reload
  // follows.
  const isKnown = stored.using && !tools.busy
  const isOver = (offered: OpenSheet['offered']) => !!isKnown && offered?.(subject as never) === false
  const nameOf = ({ text, name }: Action<Subject>) => name?.(subject) ?? (typeof text === 'string' ? text : undefined)
  const notOffered = table.filter(({ offered }) => isOver(offered)).map(nameOf)
  const stillOffered = table.filter(({ offered }) => !isOver(offered)).map(nameOf)
  for (const name of notOffered) if (name && !stillOffered.includes(name)) void endIfSent([name, ...about])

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

/** Sends the action's request at once. */
export const sends =
  <Subject>(send: Send<Subject>): Run<Subject> =>
  (subject, { submit }) =>
    submit(() => send(subject))

/** Asks the user before sending. */
export const confirms =
  <Subject>(question: string | ((subject: Subject) => string), send: Send<Subject>, title?: string): Run<Subject> =>
  async (subject, { submit }) => {
    const message = typeof question === 'string' ? question : question(subject)
    if (await confirm(message, title ? { title } : {})) await submit(() => send(subject))
  }

/** Asks the user before deleting. */
export const removes =
  <Subject>(send: Send<Subject>, question?: string, title = '温馨提示'): Run<Subject> =>
  async (subject, { submit }) => {
    if (await confirmRemoval(question, title)) await submit(() => send(subject))
  }

/** Opens a sheet, which does the rest. */
export const shows =
  <Subject>(sheet: Component, props?: (subject: Subject) => object): Run<Subject> =>
  (subject, { show }) =>
    show(sheet, props?.(subject))

/** Asks for a text and sends it. `missing` makes the text required, and is the message if it is missing. */
export const asks = <Subject>(
  title: string,
  send: (subject: Subject, text: string) => Promise<Reply>,
  missing?: string,
): Run<Subject> => shows(TextSheet, subject => ({ title, missing, send: (text: string) => send(subject, text) }))
