import { databaseName, MAIN_SLOT, openSlot } from '../framework/databaseSlot'

const folders = {
  /**
   * What the office sends lies under its numbers: documents, videos, pictures of products. Signed contracts and
   * saved reports lie with it. Each database has documents under the numbers of its own company; the first
   * one's lie in the folder itself.
   */
  document: () => (databaseName() === 'ZORRovo' ? '' : `${databaseName()}/`),
  /**
   * Made on visits, under names of their own. A photo moves when it comes back from the office; another database of the
   * same company would take it from the one that still has to send it.
   */
  photo: () => `${openSlot === MAIN_SLOT ? '' : `${databaseName()}/`}photos/`,
  /** Photos and other files of tasks. */
  task: () => 'tasks/',
}
type StoredKind = keyof typeof folders

/** A name that comes from outside never leads into another folder. */
export const withoutFolders = (name: string): string =>
  name.slice(Math.max(name.lastIndexOf('/'), name.lastIndexOf('\\')) + 1)

/** Where a file of this kind lies on the device; without a name, the folder of its kind. */
export const storedPath = (kind: StoredKind, name = ''): string => folders[kind]() + withoutFolders(name)

export const extensionOf = (name: string): string =>
  name.slice(name.lastIndexOf('.') + 1).toLowerCase().replace(/[^a-z\d]/g, '').replace('jpeg', 'jpg')

/** A document is kept under its id, a picture also as a thumbnail; the office's own names repeat. */
export const localName = (id: number, name: string): string => `${id}.${extensionOf(name)}`
export const thumbnailName = (file: string): string => file.replace('.', '_th.')

/** What `cFileTypeId` says of a file made here. Any other number is a folder of the office's documents. */
export const fileType = { contract: 1, photo: 3, report: 1_999_999 } as const

interface FileRow {
  cFileId: number
  cFileTypeId: number
  nameFile: string
}

/**
 * Where the file of a `cFile` row lies. A photo that came from the office lies with its
 * documents, one made here doesn't.
 */
export const pathOfFile = ({ cFileId, cFileTypeId, nameFile }: FileRow): string =>
  storedPath(
    cFileTypeId === fileType.photo && nameFile !== localName(cFileId, nameFile) ? 'photo' : 'document', nameFile,
  )
