import type { Component } from 'vue'
import type { Reply } from '@/api/request'
import { type Action, shows } from '@/ui/records/actions'
import DecisionSheet from './DecisionSheet.vue'

/** When an opinion or a signature is required. If undefined, there is no field for it. */
export type Need = 'never' | 'to refuse' | 'always'

export interface Decision {
  agreed: boolean
  advice: string
  /** The address of the uploaded signature. */
  sign_url?: string
  fee?: number | string
}

/** A request for a decision. */
export interface Question {
  title: string
  /** The answer, if the user has already given it by a button. */
  agreed?: boolean
  /** The texts of the buttons. */
  answers?: [refuse: string, agree: string]
  advice?: Need
  /** The placeholder of the opinion. */
  hint?: string
  /** The maximum length of the opinion. */
  longest?: number
  sign?: Need
  /** The signature's label; by default the reviewer's. */
  signer?: string
  /** The customer signs for what he sees now: his signature isn't kept for the next time. */
  byCustomer?: true
  /** The fee for outsourcing the order, which the reviewer can correct. */
  fee?: number | string
  /** The messages for missing input. */
  missing?: { advice?: string; sign?: string }
  send: (decision: Decision) => Promise<Reply>
}

/** Returns the message for a missing input. */
export function errorOf({ advice, sign, missing }: Question, decision: Decision) {
  const isRequired = (need?: Need) => need === 'always' || (need === 'to refuse' && !decision.agreed)
  if (isRequired(advice) && !decision.advice) return missing?.advice ?? '请输入审核意见'
  if (isRequired(sign) && !decision.sign_url) return missing?.sign ?? '请保存签名'
}

/** Asks for a decision. The sheet stays, with opinion and signature, until the server has accepted it. */
export const decides = <Subject>(ask: (subject: Subject) => Question): Action<Subject>['run'] =>
  shows(DecisionSheet as Component, () => ({ ask }))

/** Removes the query of an image's address, which is only for display. */
export const stripQuery = (address?: string) => address?.split('?')[0]
