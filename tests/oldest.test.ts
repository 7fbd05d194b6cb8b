import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { phoneBuild } from './build.ts'
import { newStyles } from './phone/oldest.ts'

/** Styles without which a page looks or scrolls a little plainer, and works all the same. */
const dispensable = [
  'field-sizing',
  'overscroll-behavior',
  'overscroll-behavior-x',
  'resize',
  'scrollbar-width',
  'text-wrap',
]

/** Of libraries, which have their own ways around. */
const theirs = ['font-variant-alternates', 'font-variant-position', 'fullscreen', 'user-select']

test('the styles need nothing that the oldest phones lack', () => {
  const styles = readdirSync(`${phoneBuild}/assets`).filter(file => file.endsWith('.css'))
  const found = newStyles(styles.map(file => readFileSync(`${phoneBuild}/assets/${file}`, 'utf8')).join(''))
  expect([...found].filter(name => ![...dispensable, ...theirs].includes(name))).toEqual([])
})
