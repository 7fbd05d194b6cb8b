import type { Component } from 'vue'
import type { Reply } from '@/api/request'
import { type Action, shows } from '@/ui/records/actions'
import DecisionSheet from './DecisionSheet.vue'

/** When an opinion or a signature must be there. What says nothing is not even asked for. */
export type Need = 'never' | 'to refuse' | 'always'

export interface Decision {
  agreed: boolean
  advice: string
  /** The address of the signature, as it was stored. */
  sign_url?: string
  fee?: number | string
}

/** What somebody has to decide. */
export interface Question {
  title: string
  /** The answer, where a button of the page has given it. */
  agreed?: boolean
  /** What the buttons say, to refuse and to agree. */
  answers?: [refuse: string, agree: string]
  advice?: Need
  /** What stands in the empty field of the opinion, and how long that may be. */
  hint?: string
  longest?: number
  sign?: Need
  /** Whose signature it is, unless the reviewer's. */
  signer?: string
  /** The customer signs for what he sees now: his signature isn't kept for the next time. */
  byCustomer?: true
  /** The fee of the outside contractor, for the reviewer to correct. */
  fee?: number | string
  /** What is told where something is missing. */
  missing?: { advice?: string; sign?: string }
  send: (decision: Decision) => Promise<Reply>
}

/** What a decision still lacks. */
export function faultOf({ advice, sign, missing }: Question, decision: Decision) {
  const isDue = (need?: Need) => need === 'always' || (need === 'to refuse' && !decision.agreed)
  if (isDue(advice) && !decision.advice) return missing?.advice ?? '请输入审核意见'
  if (isDue(sign) && !decision.sign_url) return missing?.sign ?? '请保存签名'
}

/** Asks for a decision. The sheet stays, with opinion and signature, until the server took it. */
export const decides = <Subject>(ask: (subject: Subject) => Question): Action<Subject>['run'] =>
  shows(DecisionSheet as Component, () => ({ ask }))

/** An address without what was added to it for showing. */
export const cut = (address?: string) => address?.split('?')[0]
