/*
 * Checks the phrase books of four languages against one reference: the en-US book together with
 * the `asWritten` texts, each of which stands for itself. The tests run once per language, on a
 * book opened with the same app name.
 */
import { describe, expect, it } from 'vitest'
import { asWritten } from './asWritten'
import { book as written, type Book } from './en-US'
import { book as spanish } from './es-ES'
import { book as french } from './fr-FR'
import { book as russian } from './ru-RU'

const NAME = 'Rovo Test'
const english = (name: string): Book =>
  ({ ...written(name), ...Object.fromEntries(asWritten.map((text) => [text, text])) }) as Book
const reference = english(NAME)
const keys = Object.keys(reference) as (keyof Book)[]

/** What callers fill in, and the markup of the one text that has any. */
const marksIn = (text: string): string[] => (text.match(/\{%?\}|\bXX(?:XX)?|<[^>]+>/g) ?? []).toSorted()

/** Captions that one screen tells apart by comparing them. */
const toldApart: (keyof Book)[][] = [
  ['Delete', 'Confirm'],
  ['Items', 'Total', 'Notes', 'Survey', 'Log'],
  ['Options', 'Pending', 'Log'],
  ['Customers', 'mainNewCall'],
  ['START', 'END'],
]

describe.each([['English', english], ['Spanish', spanish], ['French', french], ['Russian', russian]])('the %s book', (_, open) => {
  const book = open(NAME) as Book

  it('has a text for every phrase, with what callers fill in', () => {
    expect(Object.keys(book).toSorted()).toEqual(keys.toSorted())
    // A key lands here when its text is blank or its marks differ from the reference. The marks
    // are sorted, so a translation may put them in another order.
    const different = keys.filter((key) => !book[key].trim() || marksIn(book[key]).join() !== marksIn(reference[key]).join())
    expect(different).toEqual([])
  })
  it('names the app where the reference does', () => {
    expect(keys.filter((key) => book[key].includes(NAME) !== reference[key].includes(NAME))).toEqual([])
  })
  it('keeps apart what screens compare, and equal what they take for one', () => {
    // Compared in upper case: two captions that differ in case alone count as one and make the set
    // too small.
    for (const captions of toldApart) expect(new Set(captions.map((key) => book[key].toUpperCase())).size).toBe(captions.length)
    expect([book.mainSynchronize, book.mainCustomers]).toEqual([book.Synchronize, book.Customers])
  })
  // `Lang.trans` gives back the key itself when a book has no entry for it.
  it('leaves out the phrase that is a setting\'s name', () => expect(Object.hasOwn(book, 'PDAMiscFieldName')).toBe(false))
})
