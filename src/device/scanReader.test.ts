/*
 * Feeds a scan reader with keys at invented times, so that no test has to wait, and checks whether
 * the speed gives away a scanner. The limit for the average pause grows with the length of the
 * text.
 */
import { describe, expect, it } from 'vitest'
import { createScanReader } from './scanReader'

/** Types a text with these pauses before each further key. */
function type(text: string, ...pauses: number[]) {
  const reader = createScanReader()
  let time = 5000
  for (const [index, key] of [...text].entries()) {
    // The pauses repeat in turn: five of them spread over 13 digits put 90 ms after the fifth and
    // tenth, 180 ms in all, where 12 pauses of 50 allow 600.
    if (index) time += pauses[(index - 1) % pauses.length]
    reader.add(key, time)
  }
  return reader
}

describe('a scanner that types like a keyboard', () => {
  it.each([
    ['is told by its speed', '4006381333931', [8], true],
    ['may deliver its keys in lumps', '4006381333931', [0, 0, 0, 0, 90], true],
    ['may be slow with a whole barcode', '76100072', [45], true],
    ['is no fast typist', '1002567', [70], false],
    ['types short codes as fast', 'C-30', [12], true],
    ['is no quick quantity', '2400', [25], false],
    ['types no short quantity', '240', [5], false],
    ['types no single digit', '7', [5], false],
    ['types no amount', '1240.50', [5], false],
    ['types no word', 'Risotto', [5], false],
    ['may type letters', 'TRUCK002', [5], true],
  ])('%s', (_, text, pauses, isCode) => expect(type(text, ...pauses).isTooFastForPeople('wanted')).toBe(isCode))

  // Thirteen digits at 100 ms pass the limit of 110 for counted goods but not the usual 50; six
  // digits have 35 either way.
  it('may be as slow as a typist with a whole barcode, where quantities are typed', () =>
    expect([['7610000020019', 100], ['761000', 70]].map(([text, pause]) =>
      [true, false].map((isCounted) => type(text as string, pause as number).isTooFastForPeople('wanted', isCounted))))
      .toEqual([[true, false], [false, false]]))

  it('types no short code where none is wanted', () =>
    expect(['4711', '471100'].map((text) => type(text, 0).isTooFastForPeople('unwanted'))).toEqual([false, true]))

  it('begins its code anew after typed text', () => {
    const reader = createScanReader()
    reader.add('7', 1000)
    // A pause of exactly 150 ms still belongs to the text; 400 ms doesn't.
    expect([reader.goesOn(1150), reader.goesOn(1400), reader.finish()]).toEqual([true, false, '7'])
    for (const [index, key] of [...'123456'].entries()) reader.add(key, 1400 + index * 10)
    // The first call empties the text, so nothing goes on, though the last key is 1 ms old.
    expect([reader.finish(), reader.finish(), reader.goesOn(1451)]).toEqual(['123456', '', false])
  })
})
