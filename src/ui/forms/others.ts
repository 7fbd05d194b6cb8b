import type { Answers } from '@/api/fields'

/** Answers that say something only together: whoever has changed one of them keeps them all. */
const together = [
  ['custome_id', 'custome_name', 'depart_id', 'depart_name'],
  ['customer_ids', 'depart_ids', 'equip_ids'],
  ['contact', 'mobile'],
  ['address', 'detail', 'lat', 'lng'],
  ['expire_time', 'sanbao_time', 'tixing_time'],
]
const textOf = (answer: unknown) => JSON.stringify(answer ?? '')

/**
 * What others have changed on a record where the user has left it as he found it `before`. What he has `sent` himself
 * without an answer is not theirs.
 */
export function othersAnswers(mine: Answers, before: Answers, now: Answers, sent?: Answers): Answers {
  const isSame = (one: Answers, other: Answers, name: string) => textOf(one[name]) === textOf(other[name])
  const isLeft = (name: string) =>
    (together.find(names => names.includes(name)) ?? [name]).every(each => isSame(mine, before, each))
  const isNews = (name: string) => !isSame(before, now, name) && !(sent && isSame(sent, now, name))
  const names = Object.keys({ ...before, ...now })
  return Object.fromEntries(names.filter(name => isNews(name) && isLeft(name)).map(name => [name, now[name]]))
}
