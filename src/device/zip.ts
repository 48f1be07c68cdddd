/*
 * Writes and reads zip archives that hold one file. zip deflates the content, then joins header,
 * name, data, list entry and end record, whose numbers record lays out. unzip starts from the
 * back: the end record leads to the list, the list to the file's header, and that to the data. The
 * checksum covers the unpacked content; zip writes it and unzip compares it.
 */
import { readFile, saveFile } from './files'

/**
 * What eight shifts make of each byte value, with the reversed CRC-32 polynomial mixed in whenever
 * a 1 drops out. With it, checksum takes a byte in one lookup instead of eight steps.
 */
const table = Uint32Array.from({ length: 256 }, (_, byte) => {
  let value = byte
  for (let bit = 0; bit < 8; bit += 1) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1
  return value
})

async function checksum(content: Blob): Promise<number> {
  let sum = 0xffffffff
  const reader = content.stream().getReader()
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    for (const byte of part.value) sum = table[(sum ^ byte) & 255] ^ (sum >>> 8)
  }
  // XOR gives a signed number. The shift makes it unsigned, as getUint32 returns it; otherwise
  // sums from 2 ** 31 up would never match in unzip. Empty content gives 0.
  return (sum ^ 0xffffffff) >>> 0
}

type Field = [bytes: 2 | 4, value: number]

/**
 * Fields follow one another without gaps, lowest byte first. A value has to fit its field:
 * DataView keeps just the low bits of a larger one and raises no error.
 */
function record(fields: Field[]): Uint8Array<ArrayBuffer> {
  const view = new DataView(new ArrayBuffer(fields.reduce((length, [bytes]) => length + bytes, 0)))
  let at = 0
  for (const [bytes, value] of fields) {
    if (bytes === 2) view.setUint16(at, value, true)
    else view.setUint32(at, value, true)
    at += bytes
  }
  return new Uint8Array(view.buffer)
}

const LARGEST = 0xffffffff
const NAMES_IN_UTF8 = 0x0800
const DEFLATED = 8

/** The date as these archives write it, in local time. */
const dayOf = (date: Date): number => ((date.getFullYear() - 1980) << 9) | ((date.getMonth() + 1) << 5) | date.getDate()
/**
 * Seconds are kept in steps of two, as five bits reach only 31: 13:45:31 becomes 26624 + 1440 + 15
 * = 28079.
 */
const timeOf = (date: Date): number => (date.getHours() << 11) | (date.getMinutes() << 5) | (date.getSeconds() >> 1)

/** A zip archive with one file in it. */
export async function zip(name: string, content: Blob, date = new Date()): Promise<Blob> {
  if (content.size >= LARGEST) throw new Error('A zip archive holds no file of 4 GB')
  const packed = await new Response(content.stream().pipeThrough(new CompressionStream('deflate-raw'))).blob()
  const title = new TextEncoder().encode(name)
  // These 26 bytes stand both in the header and in the list entry; built once, they can't
  // disagree.
  const description: Field[] = [
    [2, 20], [2, NAMES_IN_UTF8], [2, DEFLATED], [2, timeOf(date)], [2, dayOf(date)],
    [4, await checksum(content)], [4, packed.size], [4, content.size], [2, title.length], [2, 0],
  ]
  const header = record([[4, 0x04034b50], ...description])
  const entry = record([[4, 0x02014b50], [2, 20], ...description, [2, 0], [2, 0], [2, 0], [4, 0], [4, 0]])
  // With a name of 8 bytes and 100 packed bytes, the list begins at 30 + 8 + 100 = 138.
  const listAt = header.length + title.length + packed.size
  const end = record([
    [4, 0x06054b50], [2, 0], [2, 0], [2, 1], [2, 1], [4, entry.length + title.length], [4, listAt], [2, 0],
  ])
  return new Blob([header, title, packed, entry, title, end], { type: 'application/zip' })
}

/** Where the list at the end of an archive says that its one file lies. */
interface Entry {
  name: string
  flags: number
  method: number
  sum: number
  packedSize: number
  size: number
  at: number
}

const viewOf = async (part: Blob): Promise<DataView> => new DataView(await part.arrayBuffer())

const END_SIZE = 22
const LONGEST_COMMENT = 0xffff
const ENTRY_SIZE = 46
const HEADER_SIZE = 30
const ENCRYPTED = 1
const STORED = 0

/** The end of an archive, found backwards: a comment of any text may follow it. */
async function listOf(archive: Blob): Promise<DataView> {
  // Reads at most the last 65,557 bytes, or the whole of a shorter archive. Below 22 bytes the
  // loop doesn't run, and the error follows.
  const tail = await viewOf(archive.slice(-END_SIZE - LONGEST_COMMENT))
  for (let at = tail.byteLength - END_SIZE; at >= 0; at -= 1) {
    if (tail.getUint32(at, true) !== 0x06054b50) continue
    const start = tail.getUint32(at + 16, true)
    return viewOf(archive.slice(start, start + tail.getUint32(at + 12, true)))
  }
  throw new Error('This is no zip archive')
}

function entriesOf(list: DataView): Entry[] {
  const entries: Entry[] = []
  // Stops at the first place without a full entry, so a list that can't be read gives no entries,
  // which unzip refuses.
  for (let at = 0; at + ENTRY_SIZE <= list.byteLength && list.getUint32(at, true) === 0x02014b50;) {
    const [nameSize, extraSize, commentSize] = [28, 30, 32].map((offset) => list.getUint16(at + offset, true))
    const [sum, packedSize, size] = [16, 20, 24].map((offset) => list.getUint32(at + offset, true))
    const name = new TextDecoder().decode(
      new Uint8Array(list.buffer, at + ENTRY_SIZE, Math.min(nameSize, list.byteLength - at - ENTRY_SIZE)),
    )
    entries.push({
      name, flags: list.getUint16(at + 8, true), method: list.getUint16(at + 10, true), sum, packedSize, size,
      at: list.getUint32(at + 42, true),
    })
    at += ENTRY_SIZE + nameSize + extraSize + commentSize
  }
  return entries
}

/** Ends a file that grows beyond the size it should have: a small archive can hold more than any device. */
function atMost(size: number): TransformStream<Uint8Array, Uint8Array> {
  let room = size
  return new TransformStream({
    transform(part, out) {
      // With a size of 10, parts of 6 and 4 bytes pass and leave 0; one byte more fails the
      // stream, and with it the reading in unzip.
      room -= part.byteLength
      if (room < 0) out.error(new Error('The archived file is larger than it says'))
      else out.enqueue(part)
    },
  })
}

/** The one file of an archive, checked. The name that it has there leads nowhere: the caller knows where it belongs. */
export async function unzip(archive: Blob): Promise<Blob> {
  const files = entriesOf(await listOf(archive)).filter(({ name }) => !name.endsWith('/'))
  if (files.length !== 1) throw new Error(`The archive holds ${files.length} files, not one`)
  const [{ flags, method, sum, packedSize, size, at }] = files
  if (flags & ENCRYPTED || (method !== DEFLATED && method !== STORED)) {
    throw new Error('The archive is packed in another way')
  }
  const header = await viewOf(archive.slice(at, at + HEADER_SIZE))
  // The lengths are taken from the file's own header, since its extra field may differ in length
  // from the one in the list.
  const start = at + HEADER_SIZE + header.getUint16(26, true) + header.getUint16(28, true)
  const packed = archive.slice(start, start + packedSize).stream()
  const unpacked = method === STORED ? packed : packed.pipeThrough(new DecompressionStream('deflate-raw'))
  const content = await new Response(unpacked.pipeThrough(atMost(size))).blob()
  // Too much content has already failed in atMost; this catches too little, or the right amount of
  // wrong bytes.
  if (content.size !== size || (await checksum(content)) !== sum) throw new Error('The archive is damaged')
  return content
}

/** Packs a stored file into an archive beside it. False when there is no such file. */
export async function zipFile(zipPath: string, path: string): Promise<boolean> {
  const file = await readFile(path)
  if (!file) return false
  await saveFile(zipPath, await zip(file.name, file))
  return true
}
