import { readFile, saveFile } from './files'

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
  return (sum ^ 0xffffffff) >>> 0
}

type Field = [bytes: 2 | 4, value: number]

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
const timeOf = (date: Date): number => (date.getHours() << 11) | (date.getMinutes() << 5) | (date.getSeconds() >> 1)

/** A zip archive with one file in it. */
export async function zip(name: string, content: Blob, date = new Date()): Promise<Blob> {
  if (content.size >= LARGEST) throw new Error('A zip archive holds no file of 4 GB')
  const packed = await new Response(content.stream().pipeThrough(new CompressionStream('deflate-raw'))).blob()
  const title = new TextEncoder().encode(name)
  const description: Field[] = [
    [2, 20], [2, NAMES_IN_UTF8], [2, DEFLATED], [2, timeOf(date)], [2, dayOf(date)],
    [4, await checksum(content)], [4, packed.size], [4, content.size], [2, title.length], [2, 0],
  ]
  const header = record([[4, 0x04034b50], ...description])
  const entry = record([[4, 0x02014b50], [2, 20], ...description, [2, 0], [2, 0], [2, 0], [4, 0], [4, 0]])
  const listAt = header.length + title.length + packed.size
  const end = record([[4, 0x06054b50], [2, 0], [2, 0], [2, 1], [2, 1], [4, entry.length + title.length], [4, listAt], [2, 0]])
  return new Blob([header, title, packed, entry, title, end], { type: 'application/zip' })
}

/** Packs a stored file into an archive beside it. False when there is no such file. */
export async function zipFile(zipPath: string, path: string): Promise<boolean> {
  const file = await readFile(path)
  if (!file) return false
  await saveFile(zipPath, await zip(file.name, file))
  return true
}
