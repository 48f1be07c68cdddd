/**
 * The app's documents folder, kept by the browser for this app alone. Paths are relative to it: "870.pdf",
 * "photos/123_456_rep.jpg".
 */
const ROOT = 'documents'

const isMissing = (failure: unknown) => failure instanceof DOMException && failure.name === 'NotFoundError'

async function find(path: string, create: boolean): Promise<{ folder: FileSystemDirectoryHandle; name: string }> {
  const names = path.split('/').filter(Boolean)
  const name = names.pop() ?? ''
  let folder = await (await navigator.storage.getDirectory()).getDirectoryHandle(ROOT, { create })
  for (const part of names) folder = await folder.getDirectoryHandle(part, { create })
  return { folder, name }
}

export async function saveFile(path: string, content: Blob): Promise<void> {
  const { folder, name } = await find(path, true)
  const stream = await (await folder.getFileHandle(name, { create: true })).createWritable()
  await stream.write(content)
  await stream.close()
}

/** The stored file, or undefined when there is none. */
export async function readFile(path: string): Promise<File | undefined> {
  try {
    const { folder, name } = await find(path, false)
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
    const { folder, name } = await find(path, false)
    await folder.removeEntry(name)
  } catch (failure) {
    if (!isMissing(failure)) throw failure
  }
  return true
}

function showPicture(address: string, name: string): void {
  const viewer = document.createElement('dialog')
  viewer.ariaLabel = name
  viewer.style.cssText = 'position:fixed;inset:0;width:100vw;height:100dvh;max-width:none;max-height:none;border:0;padding:0;background:#000'
  const picture = document.createElement('img')
  picture.alt = name
  picture.src = address
  picture.style.cssText = 'width:100%;height:100%;object-fit:contain'
  viewer.append(picture)
  // One tap anywhere, Escape or the phone's back gesture close it.
  viewer.onclick = () => viewer.close()
  viewer.onclose = () => {
    viewer.remove()
    URL.revokeObjectURL(address)
  }
  document.body.append(viewer)
  viewer.showModal()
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
