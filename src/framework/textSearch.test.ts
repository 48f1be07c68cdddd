/*
 * Runs the search condition in an in-memory database, since the database's own LIKE, GLOB and
 * length functions decide the result. The names are stored once and only read afterwards, and rows
 * come back in the order of storing.
 */
import { beforeAll, expect, it } from 'vitest'
import { useMemoryDatabase } from '../testing/memoryDatabase'
import { database } from './dataAccess'
import { raw, sql } from './sql'
import { contains, plain } from './textSearch'

const names = [
  'Café du Lac', 'CAFE CENTRAL', 'Épicerie Élan', 'L’Étoile', "L'Atelier", 'Müller & Söhne', 'Łódź Piekarnia', 'Молочный Рай',
  'Tag* [neu] 50%', 'Tagliatelle 500 g', 'Brașov Est', 'ΚΑΦΕΣ Αθήνα', 'Phở 24', 'Đặng', 'KASABI', 'Işık', '한국마트', 'ร้านกาแฟ',
]

beforeAll(async () => {
  await useMemoryDatabase()
  await database.getData(sql`CREATE TABLE shop (name TEXT)`)
  for (const name of names) await database.getData(sql`INSERT INTO shop VALUES (${name})`)
})

async function found(text: string): Promise<unknown[]> {
  const { rows } = await database.getData(sql`SELECT name FROM shop WHERE ${contains(raw('name'), text)} ORDER BY rowid`)
  return rows.flat()
}

// 'c%lac' and 'l_c' show that typed wildcards work, while a typed star or bracket stands for
// itself: 'г* [' finds nothing.
it.each([
  ['cafe', ['Café du Lac', 'CAFE CENTRAL']],
  ['CAFÉ', ['Café du Lac', 'CAFE CENTRAL']],
  ['épicerie e', ['Épicerie Élan']],
  ["l'", ['L’Étoile', "L'Atelier"]],
  ['l’a', ["L'Atelier"]],
  ['muller', ['Müller & Söhne']],
  ['łodz', ['Łódź Piekarnia']],
  ['lodz', ['Łódź Piekarnia']],
  ['dang', ['Đặng']],
  ['kasabı', ['KASABI']],
  ['isik', ['Işık']],
  ['молочныи', ['Молочный Рай']],
  ['г* [', []],
  ['tag* [n', ['Tag* [neu] 50%']],
  ['c%lac', ['Café du Lac']],
  ['l_c', ['Café du Lac']],
  ['thé', []],
  ['brasov', ['Brașov Est']],
  ['καφές', ['ΚΑΦΕΣ Αθήνα']],
  ['pho 2', ['Phở 24']],
])('"%s" is found however it is written', async (text, expected) => {
  expect(await found(text)).toEqual(expected)
})

// Hangul falls apart into single letters in `plain`, and Thai loses its tone mark; the codes of
// both lie outside the search's ranges, so only the comparison with the text as typed finds them.
it.each(names)('"%s" is found as it stands', async (name) => {
  expect(await found(name)).toEqual([name])
})

it('a list on the screen is searched by the same letters', () => {
  expect(plain('L’Épicerie')).toBe("l'epicerie")
})
