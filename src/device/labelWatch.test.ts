import { expect, it } from 'vitest'
import { createLabelWatch } from './labelWatch'

/** A letter is a label, a space parts the looks, and a number tells how many of them see nothing. */
it.each([
  ['stays', 'A A A A', 'A'],
  ['is lost by an unsteady hand', 'A 9 A 9 A', 'A'],
  ['comes back', 'A 10 A A', 'AA'],
  ['hangs beside another one', 'AB AB BA AB', 'AB'],
  ['comes back beside one that stays', 'AB AB B B B B B B B B B B AB AB', 'ABA'],
])('a label that %s', (_, looks, counted) => {
  const watch = createLabelWatch()
  const seen = looks.split(' ').flatMap((look) => (Number(look) ? Array<string>(Number(look)).fill('') : look))
  expect(seen.map((look) => watch([...look]) ?? '').join('')).toBe(counted)
})
