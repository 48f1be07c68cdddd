import type { WriteReply, WriteRequest } from './fileWriter'
import { findFile, isMissing } from './folders'

/** Starting a worker takes longer than writing a picture, so one writes all files. */
let writer: Worker | undefined
const startWriter = (): Worker => new Worker(new URL('./fileWriter.ts', import.meta.url), { type: 'module' })

/** Stores a file under its path, in place of the one that is there. */
export async function saveFile(path: string, content: Blob): Promise<void> {
  const used = (writer ??= startWriter())
  const { port1: answer, port2: answerTo } = new MessageChannel()
  const done = new AbortController()
  try {
    await new Promise<void>((resolve, reject) => {
      answer.onmessage = ({ data: { failure } }: MessageEvent<WriteReply>) => (failure ? reject(failure) : resolve())
      const fail = ({ message }: ErrorEvent): void => {
        if (writer === used) writer = undefined
        reject(new Error(message || 'The file writer did not start'))
      }
      used.addEventListener('error', fail, { signal: done.signal })
      used.postMessage({ path, content } satisfies WriteRequest, [answerTo])
    })
  } finally {
    done.abort()
    answer.close()
  }
}

/** The stored file, or undefined when there is none. */
export async function readFile(path: string): Promise<File | undefined> {
  try {
    const { folder, name } = await findFile(path, false)
    return await (await folder.getFileHandle(name)).getFile()
  } catch (failure) {
    if (isMissing(failure)) return undefined
    throw failure
  }
}

/** Deletes a file; false when no path is given. One that is gone already is no failure. */
export async function remove(path: string): Promise<boolean> {
  if (!path) return false
  try {
    const { folder, name } = await findFile(path, false)
    await folder.removeEntry(name)
  } catch (failure) {
    if (!isMissing(failure)) throw failure
  }
  return true
}

/**
 * Hands a file to another app of the device, or saves it where none takes it. Opened in a page of its own, a stored web
 * page would run with the rights of the app.
 */
export async function handOver(file: File, title: string): Promise<void> {
  const name = `${title.replace(/[\\/:*?"<>|]/g, ' ').trim() || 'File'}${file.name.slice(file.name.lastIndexOf('.'))}`
  const files = [new File([file], name, { type: file.type })]
  if (navigator.canShare?.({ files })) {
    const isShared = await navigator.share({ files }).then(() => true, (failure: DOMException) =>
      failure.name === 'AbortError')
    if (isShared) return
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
