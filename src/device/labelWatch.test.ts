import { expect, it } from 'vitest'
import { createLabelWatch, type Label } from './labelWatch'

/** What a look sees from the middle outwards: a letter is a label, a dot none. The far ones are told first. */
const see = (look: string): Label[] =>
  [...look].map((code, fromMiddle) => ({ code, fromMiddle })).filter(({ code }) => code !== '.').toReversed()

/** A space parts the looks, and a number tells how many of them see nothing. */
it.each([
  ['lies in the middle, with the first look', 'A', 'A'],
  ['lies alone, wherever', '..A ..A ..A ..A', 'A'],
  ['stays', 'A A A A', 'A'],
  ['is lost by an unsteady hand', 'A 9 A 9 A', 'A'],
  ['comes back', 'A 10 A A', 'AA'],
  ['comes in after its neighbour', '...B ..B AB AB', 'A'],
  ['is aimed at among others', 'ABCD ABCD ABCD ABCD ABCD', 'A'],
  ['is aimed at, though looks miss it', '..BC .ABC ..B .ABC ..BC ..BC ..BC ..BC .ABC', 'A'],
  ['the user moves on to', 'ABC ABC BAC BAC BAC', 'AB'],
  ['the user moves on to, with a look that misses the one before', 'ABC ABC B BAC', 'AB'],
  ['the user comes nearer to than to the one before', '.AB .AB .AB .BA .BA', 'AB'],
  ['comes into an empty picture', 'A A A 1 .B .B .B .B .B .B', 'AB'],
  ['is aimed at, though the first looks miss it', '.B 1 .B AB', 'A'],
  ['was aimed at before others were passed', 'A 1 .B 1 .B .B 9', 'A'],
  ['is left when its neighbour has been out of sight', 'AB .B .B .B .B .B .B .B .B .B .B', 'AB'],
  ['comes back beside one that stays', 'AB .B .B .B .B .B .B .B .B .B .B AB', 'ABA'],
  ['has the same code as one further out', 'A.BA A.BA BA.A', 'AB'],
])('counts a label that %s', (_, looks, counted) => {
  const watch = createLabelWatch()
  const seen = looks.split(' ').flatMap((look) => (Number(look) ? Array<string>(Number(look)).fill('') : look))
  expect(seen.map((look) => watch(see(look)) ?? '').join('')).toBe(counted)
})
