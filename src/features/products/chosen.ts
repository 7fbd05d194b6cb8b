import type { ChosenProduct, InstallProduct } from '@/api/endpoints/install'

/** One piece, ready for a serial number of its own. */
export const piece = (product: InstallProduct): ChosenProduct => ({ ...product, num: 1 })

export const countOf = (lines: ChosenProduct[], { id }: InstallProduct) => lines.filter(line => line.id === id).length

/** So many pieces of a product. Those that are there keep what is known of them; the last ones go first. */
export function withCount(lines: ChosenProduct[], product: InstallProduct, count: number): ChosenProduct[] {
  const own = lines.filter(({ id }) => id === product.id)
  const gone = own.slice(count)
  const kept = lines.filter(line => !gone.includes(line))
  const added = Array.from({ length: Math.max(0, count - own.length) }, () => piece(product))
  const place = kept.map(({ id }) => id).lastIndexOf(product.id) + 1 || kept.length
  return [...kept.slice(0, place), ...added, ...kept.slice(place)]
}

/** Each product once, in the order in which they were chosen. */
export const productsOf = (lines: ChosenProduct[]) =>
  lines.filter(({ id }, place) => lines.findIndex(line => line.id === id) === place)
