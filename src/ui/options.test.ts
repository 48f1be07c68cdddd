/*
 * Checks how option lists are searched and ordered, without a page.
 */
import { expect, it } from 'vitest'
import { inOrder, searchOptions } from './options'

const named = (...names: string[]) => names.map((name, Id) => ({ Id, name }))
const namesOf = (options: { name: string }[]) => options.map(({ name }) => name)

it('finds what holds the text, and what begins with it first', () => {
  expect(namesOf(searchOptions(named('Cab', 'Xyz', 'Abc', 'Abacus'), 'ab'))).toEqual(['Abacus', 'Abc', 'Cab'])
  // The blank is trimmed away, so this counts as no search and returns all names in order.
  expect(namesOf(searchOptions(named('Bär', 'Adler'), ' '))).toEqual(['Adler', 'Bär'])
})

it('searches beside what the office has left without a name', () => {
  expect(namesOf(searchOptions([...named('Abc'), { Id: 9, name: null as unknown as string }], 'ab'))).toEqual(['Abc'])
})

it('keeps the order that the caller asks for', () => {
  // A has the higher sort key and comes last; B and C tie on it, and the higher miscId3 puts C
  // first.
  const options = [{ Id: 1, name: 'A', sortfld: '2' }, { Id: 2, name: 'B', sortfld: '1', miscId3: '1' }, { Id: 3, name: 'C', sortfld: '1', miscId3: '2' }]
  expect(inOrder(options).map(({ Id }) => Id)).toEqual([3, 2, 1])
  // As texts, 10 would stand before 9.
  expect(inOrder([10, 9, 1].map((sortfld) => ({ Id: sortfld, name: 'A', sortfld }))).map(({ Id }) => Id)).toEqual([1, 9, 10])
})
