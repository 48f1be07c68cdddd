/*
 * Checks small helpers of the device by their results: telling a scanner from a typist, the sounds
 * of a spoken quantity, the request of an upload, and the bytes of a zip archive. The sound test
 * looks into the public folder on disk, so the tests must run from the project's root.
 */
import { inflateRawSync } from 'node:zlib'
import { existsSync } from 'node:fs'
import { describe, expect, it } from 'vitest'
import { session } from '../database/state'
import { createScanReader } from './scanReader'
import { spokenQuantity } from './spokenNumbers'
import { uploadRequest } from './transfer'
import { zip } from './zip'

/** Types a text with these pauses before each further key. */
function type(text: string, ...pauses: number[]) {
  const reader = createScanReader()
  let time = 5000
  for (const [index, key] of [...text].entries()) {
    // The pauses repeat in turn: 0, 0, 0, 0, 90 delivers thirteen keys as lumps of five, five and
    // three, with 90 between the lumps.
    if (index) time += pauses[(index - 1) % pauses.length]
    reader.add(key, time)
  }
  return reader.finish()
}

describe('a scanner that types like a keyboard', () => {
  it.each([
    ['is told by its speed', '4006381333931', [8], '4006381333931'],
    ['may deliver its keys in lumps', '4006381333931', [0, 0, 0, 0, 90], '4006381333931'],
    ['is no fast typist', '10025', [70], undefined],
    ['is no quick pair of keys', '24', [5], undefined],
  ])('%s', (_, text, pauses, code) => expect(type(text, ...pauses)).toBe(code))

  it('begins its code anew after typed text', () => {
    const reader = createScanReader()
    expect(reader.add('7', 1000)).toBe(true)
    // The 7 came at 1000 and these start at 1400, then follow every 10: the long gap parts the
    // typed key from the code.
    for (const [index, key] of [...'12345'].entries()) reader.add(key, 1400 + index * 10)
    expect(reader.finish()).toBe('12345')
    // Finishing also empties the reader, so one code isn't reported twice.
    expect(reader.finish()).toBeUndefined()
  })
})

describe('a spoken quantity', () => {
  // Writes each sound as name@start, so 245 reads "200@0 45@1000".
  const said = (value: number, target?: number) => spokenQuantity(value, target).map(({ name, after }) => `${name.replace('numbers/', '')}@${after}`).join(' ')
  // A target of 0 counts as none. Reaching the target adds "scan"; going beyond it speaks only the
  // excess, so 12 of 10 gives 2 and OVER.
  it.each([
    [45, undefined, '45@0'],
    [100, 0, '100@0'],
    [200, 10_000_000, '200@0'],
    [245, 500, '200@0 45@1000'],
    [3612, 0, '3000@0 600@1000 12@2000'],
    [25_100, 0, '25@0 thousand@1000 100@2000'],
    [12, 12, '12@0 scan@500'],
    [12, 10, '2@0 OVER@700'],
    [105, 100, '5@0 OVER@900'],
  ])('%d of %s', (value, target, sounds) => expect(said(value, target)).toBe(sounds))

  it('has a file for every word below a hundred thousand', () => {
    const missing = new Set<string>()
    for (let value = 0; value < 100_000; value += 1) {
      for (const { name } of spokenQuantity(value)) if (!missing.has(name) && !existing(name)) missing.add(name)
    }
    // The loop gives no target, so the sounds that depend on one have to be named here.
    for (const name of ['scan', 'alert', 'click', 'notification', 'numbers/OVER']) if (!existing(name)) missing.add(name)
    expect([...missing]).toEqual([])
  })
})

const known = new Map<string, boolean>()
function existing(name: string): boolean {
  // The answer is remembered, as the same few names come up again and again over a hundred
  // thousand values.
  if (!known.has(name)) known.set(name, existsSync(`public/sounds/${name}.mp3`))
  return known.get(name)!
}

it('an uploaded file keeps its name, its account and its sender', async () => {
  session.webservice = 'https://office.example/'
  session.loginData = '&db=x&id=anna'
  const { address, form } = uploadRequest({ path: 'photos/rack & shelf.jpg', cAccountId: 12 }, new Blob(['x']))
  // The file name is the last part of the path, encoded so that its "&" doesn't begin another
  // parameter. The login data is appended as it stands, with its own leading "&".
  expect(address).toBe('https://office.example/Getdata.aspx?table=uploadFile&cAccountId=12&fileName=rack%20%26%20shelf.jpg&db=x&id=anna')
  const file = form.get('file') as File
  expect([file.name, file.type, await file.text(), form.get('value1'), form.get('value2')]).toEqual(['rack & shelf.jpg', 'image/jpeg', 'x', 'test', 'param'])
  const contract = uploadRequest({ path: 'contract.PDF', cAccountId: 12, isTask: true }, new Blob(['x']))
  expect(contract.address).toContain('table=uploadTaskFile&')
  expect((contract.form.get('file') as File).type).toBe('application/octet-stream')
})

it('a zip archive holds the file', async () => {
  const text = 'orders '.repeat(500)
  const bytes = Buffer.from(await (await zip('données.txt', new Blob([text]))).arrayBuffer())
  // The end record takes 22 bytes when the archive has no comment. At its offset 16 stands where
  // the central directory begins.
  const end = bytes.length - 22
  const entry = bytes.readUInt32LE(end + 16)
  expect([bytes.readUInt32LE(0), bytes.readUInt32LE(entry), bytes.readUInt32LE(end)]).toEqual([0x04034b50, 0x02014b50, 0x06054b50])
  const size = bytes.readUInt32LE(18)
  // The local header has 30 fixed bytes, then the name. Its length at offset 26 counts bytes:
  // "données.txt" has 11 letters but 12 bytes in UTF-8, so the data starts at 42.
  const start = 30 + bytes.readUInt16LE(26)
  expect(bytes.subarray(30, start).toString()).toBe('données.txt')
  expect(inflateRawSync(bytes.subarray(start, start + size)).toString()).toBe(text)
})
