import type { WriteReply, WriteRequest } from './fileWriter'
import { findFile, isMissing } from './folders'
import { fullScreen } from './fullScreen'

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

function showPicture(address: string, name: string): void {
  const picture = document.createElement('img')
  picture.alt = name
  picture.src = address
  picture.style.cssText = 'width:100%;height:100%;object-fit:contain'
  const viewer = fullScreen(name, picture, () => URL.revokeObjectURL(address))
  viewer.onclick = () => viewer.close()
}

/** Opened in a page of its own, a stored web page would run with the rights of the app: it is handed over as a file. */
function handOver(address: string, name: string, opens: boolean): void {
  const link = document.createElement('a')
  link.href = address
  if (opens) link.target = '_blank'
  else link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}

/** Shows a stored file: pictures over the page, PDFs in the browser's viewer. False when there is no such file. */
export async function displayFile(path: string): Promise<boolean> {
  const file = path ? await readFile(path) : undefined
  if (!file) return false
  const address = URL.createObjectURL(file)
  if (file.type.startsWith('image/')) showPicture(address, file.name)
  else handOver(address, file.name, file.type === 'application/pdf')
  return true
}
