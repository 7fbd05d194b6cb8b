import { provide, reactive, ref, shallowReactive, shallowRef } from 'vue'
import type { Answers, FieldDef } from '@/api/fields'
import { latestTrouble, type Reply } from '@/api/request'
import { usePage } from '@/navigation/stack'
import { ask, fetchCovered } from '@/ui/ask'
import { keptForKey, uploadFaultAt, videosKey } from '@/ui/media/uploads'
import { prepare, put } from './answers'
import { build, type Shape } from './build'
import { type Fault, findFaults, type Rules } from './faults'
import { showToast } from '@/ui/toast'
import { rebaseDrafts, type Work } from '@/ui/work'
import { joinedFiles, othersAnswers } from './others'
import { useUnsaved } from './unsaved'

interface Settings<Own extends object> extends Omit<Rules<Own>, 'offline'>, Shape<Own> {
  /**
   * Brings the definitions and, of a record that is edited, its answers by field; undefined when that failed. `isNew`
   * says that nobody has saved these answers yet: they are only what a new record starts with.
   */
  load: () => Promise<{ fields: FieldDef[]; saved?: Answers; isNew?: boolean } | undefined>
  /** Which defaults a new record gets: all, or only those of fields with options. */
  defaults?: 'all' | 'choice'
  /** How many videos a field takes; 3 unless said otherwise. */
  videos?: number
  /** The record for which the phone keeps the files, while the form is filled in without a network. */
  keptFor?: () => string | undefined
  /** Puts right what has changed around answers since they were left unsaved. */
  renew?: (answers: Answers, replaced: Answers) => Promise<Answers | undefined>
}

/**
 * A form whose fields the company defines, for `<FieldForm>` to draw. `Own` names the answers that the page reads or
 * draws itself. An answer is replaced, never changed in place: each is watched by itself, so that typing redraws one
 * field and not the form.
 */
export function useFieldForm<Own extends object = object>(
  work: Work,
  { load, defaults, videos, keptFor, renew, ...settings }: Settings<Own>,
) {
  const page = usePage()
  const fields = shallowRef<FieldDef[]>()
  /** Why the definitions did not load. */
  const trouble = ref('')
  const answers = shallowReactive<Answers>({})
  /** The names of fields that nobody can answer for now, so that nobody has to. */
  const unanswerable = ref<string[]>([])
  /** What the user was told last: its field is marked until it has another answer. */
  const fault = shallowRef<Fault>()
  /** The answers of a record that is edited: as the form found them, and as it has sent them. */
  let known: Answers | undefined
  let sent: Answers | undefined
  if (keptFor) provide(keptForKey, keptFor)
  if (videos) provide(videosKey, videos)

  /** What the form begins with, or why it did not come. */
  async function read() {
    // What a page loads for its form passes many hands: the reason is noted where requests are answered.
    latestTrouble.reason = ''
    const loaded = await load().catch(error => console.error('form not loaded', error))
    if (!loaded) return latestTrouble.reason || '表单加载失败'
    const { fields, saved, isNew = !saved } = loaded
    // Placeholders and messages call a field by its name.
    const named = fields.map(field => ({ ...field, name: field.name ?? '' }))
    // What somebody saved without an answer stays without one.
    return { fields: named, isNew, answers: prepare(fields, saved, isNew ? defaults : undefined) }
  }

  /** Loads the definitions, also anew. What the form holds already stays, even where the user emptied it. */
  async function reload() {
    trouble.value = ''
    const begun = await read()
    if (typeof begun === 'string') {
      trouble.value = begun
      return
    }
    if (!begun.isNew) known ??= begun.answers
    Object.assign(answers, { ...begun.answers, ...answers })
    fields.value = begun.fields
  }

  /** Takes up what others have changed on the record where the user left it as it was. Gives whether that was possible. */
  async function catchUp() {
    if (!known) return true
    const now = await fetchCovered(read)
    if (typeof now === 'string') showToast(now)
    if (!now || typeof now === 'string') return false
    const others = othersAnswers(answers, known, now.answers, sent)
    rebaseDrafts(work, others)
    put(answers, { ...others, ...joinedFiles(answers, known, now.answers, sent) })
    known = now.answers
    sent = { ...answers }
    return true
  }

  /** What was left unsaved, with the photos and files that others have added or taken off since. */
  async function takeUp(entered: Answers, replaced: Answers) {
    const mine = renew ? await renew(entered, replaced) : entered
    return mine && { ...mine, ...joinedFiles(mine, replaced, answers) }
  }
  void reload()
  useUnsaved(work, answers, { isReady: () => !!fields.value, renew: takeUp })

  /** The first thing that keeps the form from being sent; a draft may lack required answers. */
  function check(draft = false) {
    if (!fields.value) return trouble.value || '表单加载中，请稍后再试'
    const rules = { ...settings, offline: !!keptFor?.() } as Rules
    const asked = fields.value.filter(({ fieldName }) => !unanswerable.value.includes(fieldName))
    fault.value = uploadFaultAt(page) ?? findFaults(asked, answers, rules, draft)[0]
    return fault.value?.text
  }

  return reactive({
    /** What it is filled in for, for the save that ends it. */
    work,
    fields,
    trouble,
    fault,
    unanswerable,
    answers: answers as Answers & Partial<Own>,
    reload,
    catchUp,
    check,
    /** The answers as the server wants them. */
    build: () => build(fields.value ?? [], answers, settings as Shape),
  })
}

/** The fields that a form's `load` asks for; undefined when they did not come. Where there are none, servers say null. */
export async function askFields(call: Promise<Reply<FieldDef[]>>): Promise<FieldDef[] | undefined> {
  const fields = await ask(call, 'silent')
  return fields === undefined ? undefined : (fields ?? [])
}

/** What `FieldForm` draws. */
export type FieldFormState<Held extends Answers = Answers> = Pick<
  ReturnType<typeof useFieldForm>,
  'fields' | 'trouble' | 'fault' | 'reload'
> & { answers: Held; unanswerable?: string[] }

/** Of a type with an index signature, the names that it lists. */
type Listed<Held> = keyof { [Name in keyof Held as string extends Name ? never : Name]: unknown }

/**
 * Each slot draws the field that it is named after, or all fields of a type. It goes by the names of answers that a page
 * has listed; where none are, any name will do.
 */
export type FieldSlots<Held extends Answers> = {
  [Name in [Listed<Held>] extends [never] ? string : Listed<Held> | 'rate' | 'scan' | 'sign']?: (props: {
    field: FieldDef
  }) => unknown
}
