import type { Reply } from '@/api/request'
import { cover } from '@/platform/cover'

export interface Picking<Row> {
  title: string
  placeholder?: string
  /** Asks for a page of the rows that fit the text, counted from 1. */
  fetch: (page: number, text: string) => Promise<Reply<Row[] | { list: Row[] }>>
  /** What a row is called; its `name` unless said otherwise. */
  label?: (row: Row) => string
}

/** Lets the user choose one of the rows that the server brings page by page. Undefined when the user gives up. */
export async function pick<Row extends { id: unknown }>(picking: Picking<Row>): Promise<Row | undefined> {
  const { default: PickSheet } = await import('./PickSheet.vue')
  return cover(PickSheet, { ...picking })
}

/** Lets the user change which rows are chosen. */
export async function pickMany<Row extends { id: unknown }>(
  chosen: Row[],
  picking: Picking<Row>,
): Promise<Row[] | undefined> {
  const { default: PickSheet } = await import('./PickSheet.vue')
  return cover(PickSheet, { ...picking, chosen })
}
