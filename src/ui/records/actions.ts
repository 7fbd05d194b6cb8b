import { type Component, inject, type InjectionKey, markRaw, provide, shallowReactive } from 'vue'
import { type Reply, succeeded } from '@/api/request'
import { address } from '@/navigation/history'
import { usePage } from '@/navigation/stack'
import { tell } from '@/ui/ask'
import { askText, confirm } from '@/ui/dialogs'
import { showToast } from '@/ui/toast'
import { sendOnce } from '@/ui/unheard'

/** Something that can be done with a record. */
export interface Action<Subject> {
  text: string | ((subject: Subject) => string)
  /** By the state of the record and the rights of the user; without it, always. */
  offered?: (subject: Subject) => boolean
  run: (subject: Subject, tools: Tools) => unknown
  look?: 'main' | 'danger' | 'warning'
}

export interface Tools {
  /** Which action the user began last, and with which record: by this it is known when it is sent again. */
  began: string
  /**
   * Sends one thing at a time, tells the answer and loads the record anew: after a refusal too, since often somebody
   * else was quicker. What was taken closes the sheet. Says whether it was taken.
   */
  submit: (send: () => Promise<Reply>) => Promise<boolean>
  /** Loads the record anew after something was done on another page. */
  changed: () => unknown
  /**
   * Opens a sheet, which gets the record as `subject`, and `submit`. It stays until the server took what it sent, or the
   * record no longer offers what opened it.
   */
  show: (sheet: Component, props?: object) => void
}

export interface Actions extends Tools {
  busy: boolean
  /** What lies over the page, drawn by `ActionSheets`. A new one starts empty. */
  sheet?: { is: Component; props?: object; key: number }
  open: boolean
  close: () => void
  /** What was tapped last. */
  begun?: Pick<Action<never>, 'offered'>
}

const actionsKey: InjectionKey<Actions | undefined> = Symbol('actions')

/**
 * `changed` runs instead of `reload` when something was done, and `elsewhere` when that was on a page of its own. The
 * first two tell nothing: the answer is to be read.
 */
export function useActions(reload: (how: 'silent') => unknown, changed = reload, elsewhere = changed): Actions {
  const page = usePage()
  let opened = 0

  async function submit(send: () => Promise<Reply>) {
    if (actions.busy) {
      showToast('正在提交中，请稍后')
      return false
    }
    actions.busy = true
    try {
      const reply = await sendOnce(`${address(page.route, page.query)} ${actions.began}`, send)
      if (!reply) return false
      const taken = succeeded(reply)
      tell(reply)
      if (taken) close()
      page.acted = taken
      await (taken ? changed('silent') : reload('silent'))
      return taken
    } finally {
      actions.busy = false
    }
  }

  function show(sheet: Component, props?: object) {
    actions.sheet = { is: markRaw(sheet), props, key: ++opened }
    actions.open = true
  }

  function close() {
    actions.open = false
  }

  const actions: Actions = shallowReactive<Actions>({
    busy: false,
    began: '',
    open: false,
    submit,
    changed: () => elsewhere('silent'),
    show,
    close,
  })
  provide(actionsKey, actions)
  return actions
}

/** For panels and sheets: the actions of the page that they stand on; undefined on a page that only shows. */
export const pageActions = () => inject(actionsKey, undefined)

/** For a part of a page in which nothing can be done. */
export const withoutActions = () => provide(actionsKey, undefined)

/** Does what was tapped. */
export function begin<Subject>(action: Pick<Action<Subject>, 'offered' | 'run'>, subject: Subject, tools: Actions) {
  tools.begun = action
  return action.run(subject, tools)
}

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

export const removes = <Subject>(send: Send<Subject>, question = '确定要删除吗') => confirms(question, send, '温馨提示')

/** Sends a text. `missing` is told when there must be one. */
export const asks =
  <Subject>(title: string, send: (subject: Subject, text: string) => Promise<Reply>, missing?: string): Run<Subject> =>
  (subject, { submit }) =>
    askText({
      title,
      placeholder: `请输入${title}`,
      check: text => (text.trim() ? undefined : missing),
      send: text => submit(() => send(subject, text.trim())),
    })

/** Leaves the rest to a sheet. */
export const shows =
  <Subject>(sheet: Component, props?: (subject: Subject) => object): Run<Subject> =>
  (subject, { show }) =>
    show(sheet, props?.(subject))

/** What is offered for a record now, ready to be drawn. */
export const offeredFor = <Subject>(subject: Subject, table: Action<Subject>[]) =>
  table
    .filter(({ offered }) => !offered || offered(subject))
    .map(action => {
      const text = typeof action.text === 'string' ? action.text : action.text(subject)
      function run(subject: Subject, tools: Tools) {
        tools.began = `${text} ${(subject as { id?: unknown } | undefined)?.id ?? ''}`
        return action.run(subject, tools)
      }
      return { ...action, text, run }
    })
