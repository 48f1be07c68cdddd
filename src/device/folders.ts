/**
 * The app's documents folder, kept by the browser for this app alone. Paths are relative to it: "870.pdf",
 * "photos/123_456_rep.jpg".
 */
const ROOT = 'documents'

export const isMissing = (failure: unknown): boolean =>
  failure instanceof DOMException && failure.name === 'NotFoundError'

async function openFolder(names: string[], create: boolean): Promise<FileSystemDirectoryHandle> {
  let folder = await (await navigator.storage.getDirectory()).getDirectoryHandle(ROOT, { create })
  for (const name of names) folder = await folder.getDirectoryHandle(name, { create })
  return folder
}

const namesOf = (path: string): string[] => path.split('/').filter(Boolean)

export async function findFile(path: string, create: boolean): Promise<{
  folder: FileSystemDirectoryHandle
  name: string
}> {
  const names = namesOf(path)
  const name = names.pop() ?? ''
  return { folder: await openFolder(names, create), name }
}

/** The names of everything in a folder; none when it doesn't exist yet. */
export async function listFolder(path: string): Promise<string[]> {
  try {
    const names: string[] = []
    for await (const name of (await openFolder(namesOf(path), false)).keys()) names.push(name)
    return names
  } catch (failure) {
    if (isMissing(failure)) return []
    throw failure
  }
}
