import type { ChosenProduct, InstallProduct } from '@/api/endpoints/install'

/** Returns one piece, which can have its own serial number. */
export const piece = (product: InstallProduct): ChosenProduct => ({ ...product, num: 1 })

export const countOf = (lines: ChosenProduct[], { id }: InstallProduct) => lines.filter(line => line.id === id).length

/** Sets the number of a product's pieces. Existing pieces keep their data; the last ones are removed first. */
export function withCount(lines: ChosenProduct[], product: InstallProduct, count: number): ChosenProduct[] {
  const own = lines.filter(({ id }) => id === product.id)
  const gone = own.slice(count)
  const kept = lines.filter(line => !gone.includes(line))
  const added = Array.from({ length: Math.max(0, count - own.length) }, () => piece(product))
  const place = kept.map(({ id }) => id).lastIndexOf(product.id) + 1 || kept.length
  return [...kept.slice(0, place), ...added, ...kept.slice(place)]
}

/** Returns each product once, in the order in which they were chosen. */
export const productsOf = (lines: ChosenProduct[]) =>
  lines.filter(({ id }, place) => lines.findIndex(line => line.id === id) === place)
