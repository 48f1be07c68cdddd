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

async function write({ path, content }: WriteRequest): Promise<void> {
  const { folder, name } = await findFile(path, true)
  const file = await (await folder.getFileHandle(name, { create: true })).createSyncAccessHandle()
  const before = file.getSize()
  let isChanged = false
  try {
    // Room comes first: on a full device what was there must stay.
    if (content.size > before) resize(file, content.size)
    isChanged = true
    for (let at = 0; at < content.size; at += STEP) {
      const part = new Uint8Array(await content.slice(at, at + STEP).arrayBuffer())
      if (file.write(part, { at }) < part.length) throw full()
    }
    resize(file, content.size)
    file.flush()
    file.close()
  } catch (failure) {
    if (!isChanged) file.truncate(before)
    file.close()
    // Half a file would pass for a whole one.
    if (isChanged || !before) await folder.removeEntry(name)
    throw failure
  }
}

onmessage = async ({ data, ports: [answerTo] }: MessageEvent<WriteRequest>) => {
  const reply: WriteReply = await write(data).then(() => ({}), (failure: unknown) => ({ failure }))
  answerTo.postMessage(reply)
}
