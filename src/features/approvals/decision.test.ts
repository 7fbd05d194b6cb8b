/*
 * Checks which message, if any, `errorOf` gives for a decision, with helpers that fill in the
 * fields a row leaves out.
 */
import { expect, test } from 'vitest'
import { type Decision, errorOf, type Question } from './decision'

const question = (needs: Partial<Question>): Question => ({
  title: '审核',
  send: async () => ({ code: 1, msg: '', data: null }),
  ...needs,
})
const decision = (given: Partial<Decision>): Decision => ({ agreed: false, advice: '', ...given })

// A row without `agreed` is a refusal. If both inputs are missing, the opinion is reported first;
// the signature's turn comes once there is an opinion.
test.each<[string | undefined, Partial<Question>, Partial<Decision>]>([
  [undefined, {}, {}],
  [undefined, { advice: 'never', sign: 'never' }, {}],
  ['请输入审核意见', { advice: 'to refuse' }, {}],
  [undefined, { advice: 'to refuse' }, { agreed: true }],
  ['请输入不通过原因', { advice: 'to refuse', missing: { advice: '请输入不通过原因' } }, {}],
  ['请输入审核意见', { advice: 'always', sign: 'always' }, { agreed: true }],
  ['请保存签名', { advice: 'always', sign: 'always' }, { agreed: true, advice: '同意' }],
  [undefined, { advice: 'always', sign: 'always' }, { advice: '不同意', sign_url: 'a' }],
])('error of a decision: "%s"', (error, needs, given) => expect(errorOf(question(needs), decision(given))).toBe(error))
