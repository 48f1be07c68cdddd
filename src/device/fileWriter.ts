/// <reference lib="webworker" />
import { findFile } from './folders'

/** Safari before version 26 lets only a worker write files. */
export interface WriteRequest {
  path: string
  content: Blob
}
export interface WriteReply {
  failure?: unknown
}

const STEP = 4 * 2 ** 20

const full = (): DOMException => new DOMException('The device is full', 'QuotaExceededError')

/** Some browsers cut a file short without a word when room runs out. */
function resize(file: FileSystemSyncAccessHandle, size: number): void {
  file.truncate(size)
  if (file.getSize() !== size) throw full()
}

/** Not in the language's own types yet. */
type Movable = FileSystemFileHandle & { move(folder: FileSystemDirectoryHandle, name: string): Promise<void> }

async function fill(handle: FileSystemFileHandle, content: Blob): Promise<void> {
  const file = await handle.createSyncAccessHandle()
  try {
    resize(file, content.size)
    for (let at = 0; at < content.size; at += STEP) {
      const part = new Uint8Array(await content.slice(at, at + STEP).arrayBuffer())
      if (file.write(part, { at }) < part.length) throw full()
    }
    file.flush()
  } finally {
    file.close()
  }
}

/** Where a browser can't move files, a failure at least takes half a file away. */
const canMove = 'move' in FileSystemFileHandle.prototype

/**
 * A file gets its name once it is whole: what a browser that died has half written must not pass for
 * it, nor replace what was there.
 */
async function write({ path, content }: WriteRequest): Promise<void> {
  const { folder, name } = await findFile(path, true)
  const unfinished = canMove ? `${name}.part` : name
  try {
    const handle = await folder.getFileHandle(unfinished, { create: true })
    await fill(handle, content)
    if (canMove) await (handle as Movable).move(folder, name)
  } catch (failure) {
    await folder.removeEntry(unfinished).catch(() => {})
    throw failure
  }
}

onmessage = async ({ data, ports: [answerTo] }: MessageEvent<WriteRequest>) => {
  const reply: WriteReply = await write(data).then(() => ({}), (failure: unknown) => ({ failure }))
  answerTo.postMessage(reply)
}
