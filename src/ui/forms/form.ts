import { provide, reactive, ref, shallowReactive, shallowRef } from 'vue'
import type { Answers, FieldDef } from '@/api/fields'
import { RequestError } from '@/api/request'
import { usePage } from '@/navigation/stack'
import { fetchWithLoading } from '@/ui/ask'
import { keptForKey, uploadErrorAt, videosKey } from '@/ui/media/uploads'
import { prepare, put } from './answers'
import { build, type Shape } from './build'
import { type FieldError, findErrors, type Rules } from './errors'
import { showToast } from '@/ui/toast'
import { rebaseDrafts, type Work } from '@/ui/work'
import { changesByOthers, mergeFiles } from './merge'
import { useUnsaved } from './unsaved'

interface Settings<Own extends object> extends Omit<Rules<Own>, 'offline'>, Shape<Own> {
  /**
   * Loads the definitions and, when editing, the record's answers by field. If an `askRequired` fails, the form shows
   * the reason; undefined if something else failed. `isNew`: nobody has saved these answers yet, they only prefill a new
   * record.
   */
  load: () => Promise<{ fields: FieldDef[]; saved?: Answers; isNew?: boolean } | undefined>
  /** The defaults for a new record: all, or only those of fields with options. */
  defaults?: 'all' | 'choice'
  /** The number of videos that a field takes; by default 3. */
  videos?: number
  /** The record for which the phone keeps files while the form is filled in offline. */
  keptFor?: () => string | undefined
  /** Adapts a draft to what has changed since it was left. */
  updateDraft?: (answers: Answers, replaced: Answers) => Promise<Answers | undefined>
}

/**
 * A form whose fields the company defines, drawn by `<FieldForm>`. `Own` names the answers that the page reads or draws
 * itself. Replace answers, never change them in place: each is watched by itself, so that typing redraws one field and
 * not the form.
 */
export function useFieldForm<Own extends object = object>(
  work: Work,
  { load, defaults, videos, keptFor, updateDraft, ...settings }: Settings<Own>,
) {
  const page = usePage()
  const fields = shallowRef<FieldDef[]>()
  /** Why the definitions failed to load. */
  const loadError = ref('')
  const answers = shallowReactive<Answers>({})
  /** Names of fields that can't be answered at the moment, and so aren't checked. */
  const unanswerable = ref<string[]>([])
  /** The last error shown to the user. Its field is marked until the answer changes. */
  const error = shallowRef<FieldError>()
  /** The answers of an edited record: as last loaded, and as last sent. */
  let lastLoaded: Answers | undefined
  let lastSent: Answers | undefined
  if (keptFor) provide(keptForKey, keptFor)
  if (videos) provide(videosKey, videos)

  /** Loads the fields and first answers, or returns the error. */
  async function read() {
    const loaded = await load().catch(reasonOf)
    if (!loaded || typeof loaded === 'string') return loaded || '表单加载失败'
    const { fields, saved, isNew = !saved } = loaded
    // Placeholders and messages contain the field's name, which must not read "undefined".
    const named = fields.map(field => ({ ...field, name: field.name ?? '' }))
    // No defaults for a saved record: its empty answers stay empty.
    return { fields: named, isNew, answers: prepare(fields, saved, isNew ? defaults : undefined) }
  }

  /** Loads or reloads the definitions. Answers already in the form stay, even cleared ones. */
  async function reload() {
    loadError.value = ''
    const result = await read()
    if (typeof result === 'string') {
      loadError.value = result
      return
    }
    if (!result.isNew) lastLoaded ??= result.answers
    Object.assign(answers, { ...result.answers, ...answers })
    fields.value = result.fields
  }

  /**
   * Merges others' changes to the record, except in answers that the user has changed, too. Returns whether that
   * worked.
   */
  async function catchUp() {
    if (!lastLoaded) return true
    const current = await fetchWithLoading(read)
    if (typeof current === 'string') showToast(current)
    if (!current || typeof current === 'string') return false
    const others = changesByOthers(answers, lastLoaded, current.answers, lastSent)
    rebaseDrafts(work, others)
    put(answers, { ...others, ...mergeFiles(answers, lastLoaded, current.answers, lastSent) })
    lastLoaded = current.answers
    lastSent = { ...answers }
    return true
  }

  /** Merges a draft with photos and files that others have added or removed since. */
  async function mergeDraft(entered: Answers, replaced: Answers) {
    const draft = updateDraft ? await updateDraft(entered, replaced) : entered
    return draft && { ...draft, ...mergeFiles(draft, replaced, answers) }
  }
  void reload()
  useUnsaved(work, answers, { isReady: () => !!fields.value, updateDraft: mergeDraft })

  /** Returns the first error that prevents sending. A draft may lack required answers, except in child fields. */
  function check(draft = false) {
    if (!fields.value) return loadError.value || '表单加载中，请稍后再试'
    const rules = { ...settings, offline: !!keptFor?.() } as Rules
    const fieldsToCheck = fields.value.filter(({ fieldName }) => !unanswerable.value.includes(fieldName))
    error.value = uploadErrorAt(page) ?? findErrors(fieldsToCheck, answers, rules, draft)[0]
    return error.value?.text
  }

  return reactive({
    /** The piece of work that a save ends. */
    work,
    fields,
    loadError,
    error,
    unanswerable,
    answers: answers as Answers & Partial<Own>,
    reload,
    catchUp,
    check,
    /** Returns the answers as the server expects them. */
    build: () => build(fields.value ?? [], answers, settings as Shape),
  })
}

/** Returns why a form failed to load; empty if the error's message is not for the user. */
function reasonOf(error: unknown): string {
  console.error('form not loaded', error)
  return error instanceof RequestError ? error.message : ''
}

/** The form as `FieldForm` needs it. */
export type FieldFormState<Held extends Answers = Answers> = Pick<
  ReturnType<typeof useFieldForm>,
  'fields' | 'loadError' | 'error' | 'reload'
> & { answers: Held; unanswerable?: string[] }

/** The keys that a type lists by name, without its index signature. */
type Listed<Held> = keyof { [Name in keyof Held as string extends Name ? never : Name]: unknown }

/**
 * Each slot draws the field with its name, or all fields of a type. If the page has listed its answers, only these
 * names are allowed.
 */
export type FieldSlots<Held extends Answers> = {
  [Name in [Listed<Held>] extends [never] ? string : Listed<Held> | 'rate' | 'scan' | 'sign']?: (props: {
    field: FieldDef
  }) => unknown
}
