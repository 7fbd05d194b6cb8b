import type { ChosenProduct, InstallProduct } from '@/api/endpoints/install'

/** Returns one piece of a product, which can have its own serial number. */
export const toPiece = (product: InstallProduct): ChosenProduct => ({ ...product, num: 1 })

export const countOf = (lines: ChosenProduct[], { id }: InstallProduct) => lines.filter(line => line.id === id).length

/** Sets the number of a product's pieces. Existing pieces keep their data; the last ones are removed first. */
export function withCount(lines: ChosenProduct[], product: InstallProduct, count: number): ChosenProduct[] {
  const existing = lines.filter(({ id }) => id === product.id)
  const removed = existing.slice(count)
  const kept = lines.filter(line => !removed.includes(line))
  const added = Array.from({ length: Math.max(0, count - existing.length) }, () => toPiece(product))
  // New pieces follow the existing ones of the product.
  const end = kept.map(({ id }) => id).lastIndexOf(product.id) + 1 || kept.length
  return [...kept.slice(0, end), ...added, ...kept.slice(end)]
}

/** Returns each product once, in the order in which they were chosen. */
export const productsOf = (lines: ChosenProduct[]) =>
  lines.filter(({ id }, index) => lines.findIndex(line => line.id === id) === index)
