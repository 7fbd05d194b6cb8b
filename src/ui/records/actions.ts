import { type Component, inject, type InjectionKey, markRaw, provide, shallowReactive } from 'vue'
import { type Reply, succeeded } from '@/api/request'
import { stored } from '@/api/stored'
import { leave, noteDone, usePage } from '@/navigation/stack'
import { tell } from '@/ui/ask'
import { confirm, confirmRemoval } from '@/ui/dialogs'
import { showToast } from '@/ui/toast'
import { sendOnce } from '@/ui/unheard'
import { type About, settleWork, type Work } from '@/ui/work'
import { actOn } from './record'
import TextSheet from './TextSheet.vue'

/** Something that can be done with a record. */
export interface Action<Subject> {
  text: string | ((subject: Subject) => string)
  /** What the phone remembers it by, where its text says what to do next. */
  name?: (subject: Subject) => string
  /** By the state of the record and the rights of the user; without it, always. Undefined while nobody can tell. */
  offered?: (subject: Subject) => boolean | undefined
  run: (subject: Subject, tools: Tools) => unknown
  look?: 'main' | 'danger' | 'warning'
}

/** What one piece of work is done with. */
export interface Tools {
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
  submit: Tools['submit']
  /** Whether a record still offers what opened it. */
  offered?: (subject: never) => boolean | undefined
  /** It does not any more: what was typed stays to be read, and is not sent. */
  isOver?: boolean
  /** A new one starts empty. */
  key: number
}

export interface Actions {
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
  begin: (work: Work, subject?: unknown, offered?: OpenSheet['offered']) => Tools
}

const actionsKey: InjectionKey<Actions | undefined> = Symbol('actions')

interface Settings {
  /** What follows when something was done, instead of loading anew: the page closes, or whatever else. */
  done?: 'leave' | (() => unknown)
  /** The same when it was done on a page of its own. */
  doneElsewhere?: () => unknown
}

const BUSY = '正在提交中，请稍后'

/** What can be done with a record, or with the rows of a list: `source` loads anew after it. */
export function useActions(
  about: About,
  source: { reload: (how?: 'silent') => unknown; loading?: boolean },
  { done, doneElsewhere }: Settings = {},
): Actions {
  const page = usePage()
  let opened = 0
  actOn(source)
  // The answer to what was done is to be read: what follows tells nothing.
  const reload = () => source.reload('silent')
  const goOn = done === 'leave' ? () => leave(page) : (done ?? reload)

  async function submit(work: Work, send: () => Promise<Reply>) {
    const isOver = actions.sheet?.work === work && actions.sheet.isOver
    if (actions.busy || isOver) {
      showToast(isOver ? OVER : BUSY)
      return false
    }
    actions.busy = true
    const reply = await sendOnce(work, send).finally(() => (actions.busy = false))
    if (!reply) return false
    const taken = succeeded(reply)
    tell(reply)
    if (taken && actions.sheet?.work === work) close()
    if (taken || reply.unheard) noteDone(page)
    await (taken ? goOn() : reload())
    return taken
  }

  function close() {
    actions.open = false
  }

  function begin(work: Work, subject?: unknown, offered?: OpenSheet['offered']): Tools {
    actions.tapped = undefined
    const tools: Tools = {
      submit: send => submit(work, send),
      changed: doneElsewhere ?? goOn,
      show(sheet, props) {
        actions.sheet = { is: markRaw(sheet), props, subject, work, submit: tools.submit, offered, key: ++opened }
        actions.open = true
      },
    }
    return tools
  }

  const actions: Actions = shallowReactive<Actions>({
    about,
    busy: false,
    get outdated() {
      return !!(page.acted && source.loading)
    },
    open: false,
    close,
    begin,
  })
  provide(actionsKey, actions)
  return actions
}

/** For panels and sheets: the actions of the page or list that they stand on; undefined on a page that only shows. */
export const pageActions = () => inject(actionsKey, undefined)

/** For a part of a page in which nothing can be done. */
export const withoutActions = () => provide(actionsKey, undefined)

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
  actions: Actions,
  about: About = actions.about,
) {
  if (actions.outdated) return showToast(BUSY)
  return run(subject, actions.begin([name?.(subject) ?? text, ...about], subject, offered))
}

/** What the sheet says of a record that has changed under it. */
export const OVER = '记录已有变化，不能再提交'

/**
 * A record has loaded anew. An open sheet goes on with it, unless somebody else was quicker: then it says so, and sends
 * nothing. What nobody answered and is not offered any more was done after all.
 */
export function follow<Subject>(
  subject: Subject,
  table: Action<Subject>[],
  actions: Actions,
  about: About = actions.about,
) {
  // Without the rights nobody can tell. As long as something is on its way, another look at the record follows.
  const isSure = stored.using && !actions.busy
  const isOver = (offered: OpenSheet['offered']) => !!isSure && offered?.(subject as never) === false
  const deedOf = ({ text, name }: Action<Subject>) => name?.(subject) ?? (typeof text === 'string' ? text : undefined)
  const over = table.filter(({ offered }) => isOver(offered)).map(deedOf)
  const going = table.filter(({ offered }) => !isOver(offered)).map(deedOf)
  for (const deed of over) if (deed && !going.includes(deed)) void settleWork([deed, ...about])

  const { sheet } = actions
  if (!sheet || !isAbout(sheet.work, about)) return
  if (!isOver(sheet.offered)) actions.sheet = { ...sheet, subject, isOver: false }
  else if (actions.open) void endSheet(actions, sheet)
}

async function endSheet(actions: Actions, sheet: OpenSheet) {
  if (await settleWork(sheet.work)) actions.close()
  else if (actions.sheet === sheet) actions.sheet = { ...sheet, isOver: true }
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
