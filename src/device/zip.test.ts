/*
 * Tests archives from both sides: what zip writes is read here by its offsets and with Node's own
 * inflate, and unzip gets an archive from zip, one given as bytes, and spoilt ones that it must
 * reject.
 */
import { inflateRawSync } from 'node:zlib'
import { expect, it } from 'vitest'
import { unzip, zip } from './zip'

const text = 'orders '.repeat(500)
const packed = async () => Buffer.from(await (await zip('a.sqlite', new Blob([text]))).arrayBuffer())
/** A folder, a file in it that isn't packed, and a comment at the end. */
const byHand = Buffer.from(
  'UEsDBBQAAAAAAAAAIVgAAAAAAAAAAAAAAAACAAAAZC9QSwMEFAAAAAAAAAAhWNgF7P4IAAAACAAAAAMAAABkL2FvbGQgZGF0YVBLAQIUAxQAAAAAAAAAIVgAAAAAAAAAAAAAAAACAAAA'
  + 'AAAAAAAAAACAAQAAAABkL1BLAQIUAxQAAAAAAAAAIVjYBez+CAAAAAgAAAADAAAAAAAAAAAAAACAASAAAABkL2FQSwUGAAAAAAIAAgBhAAAASQAAAAcAYnkgaGFuZA==', 'base64')

it('an archive can be read by others', async () => {
  const bytes = Buffer.from(await (await zip('données.txt', new Blob([text]))).arrayBuffer())
  const end = bytes.length - 22
  const entry = bytes.readUInt32LE(end + 16)
  expect([bytes.readUInt32LE(0), bytes.readUInt32LE(entry), bytes.readUInt32LE(end)]).toEqual([0x04034b50, 0x02014b50, 0x06054b50])
  const size = bytes.readUInt32LE(18)
  // The name's length counts bytes: the 11 characters of données.txt take 12, so the data begin at
  // 30 + 12 = 42.
  const start = 30 + bytes.readUInt16LE(26)
  expect(bytes.subarray(30, start).toString()).toBe('données.txt')
  expect(inflateRawSync(bytes.subarray(start, start + size)).toString()).toBe(text)
})

it('an archive gives back its one file, whoever made it', async () => {
  expect(await (await unzip(new Blob([await packed()]))).text()).toBe(text)
  expect(await (await unzip(new Blob([new Uint8Array(byHand)]))).text()).toBe('old data')
})

/** Where the list at the end names the file's checksum and size. */
const SUM = 16
const SIZE = 24

// The rows change or replace an archive of 3500 bytes of text. A claim of 100 bytes is caught
// while unpacking, one of 10,000 only by the comparison afterwards. Without its first 10 bytes,
// the offsets in the archive point 10 too far. The last row zeroes the entry counts and the list's
// length in the end record, so no file is found.
it.each<[string, (archive: Buffer, list: number) => Uint8Array]>([
  ['is no archive', () => Buffer.from('<html>Not found</html>'.repeat(20))],
  ['has lost its end', (archive) => archive.subarray(0, -30)],
  ['has lost its beginning', (archive) => archive.subarray(10)],
  ['holds other data than were packed', (archive, list) => (archive.writeUInt32LE(7, list + SUM), archive)],
  ['holds more than it says', (archive, list) => (archive.writeUInt32LE(100, list + SIZE), archive)],
  ['holds less than it says', (archive, list) => (archive.writeUInt32LE(10_000, list + SIZE), archive)],
  ['is encrypted', (archive, list) => (archive.writeUInt16LE(1, list + 8), archive)],
  ['holds nothing', (archive) => archive.subarray(-22).fill(0, 8, 16)],
])('refuses one that %s', async (_, spoil) => {
  const archive = await packed()
  // The end record is the last 22 bytes and names the list's position 16 bytes in, hence 6 from
  // the end.
  const spoilt = spoil(archive, archive.readUInt32LE(archive.length - 6))
  await expect(unzip(new Blob([new Uint8Array(spoilt)]))).rejects.toThrow()
})
