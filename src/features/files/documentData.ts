import { fileType } from '../../device/storedFiles'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database, type QueryResult } from '../../framework/dataAccess'
import { joinSql, list, sql, type Sql } from '../../framework/sql'
import { contains } from '../../framework/textSearch'
import { Lang } from '../../lang/lang'
import type { IconName } from '../../ui/icons'
import { fileIcon } from './fileIcons'

/** What the document browser asks for in place of a folder's id. */
export const folders = { top: 0, everywhere: -1, savedReports: fileType.report } as const

export interface Listing {
  /** The id of a folder, or one of `folders`. */
  folder: number
  /** The folder that the row "Back" leads to. */
  parent?: number
  /** Part of a title or of a file's name. */
  text?: string
  /** Only files of these accounts. */
  accounts?: number[]
  /** Every video, whatever its folder. */
  isVideos?: boolean
}

interface FolderRow {
  cFileTypeId: number
  name: string | null
  parentId: number
}

interface StoredFile {
  cFileId: number
  cFileTypeId: number
  title: string | null
  nameFile: string | null
  fileDate: string | null
  FileTypeName: string | null
}

/** A file, or with `cFileId` 0 the way to a folder. */
export interface BrowserRow {
  cFileId: number
  /** The folder of a file; else the one that the row leads to. */
  cFileTypeId: number
  title: string
  nameFile: string
  fileDate: string
  FileTypeName: string
  /** The folder above the one that the row leads to. */
  parentId: number
  typeimg: IconName
}

const hasFolders = ({ folder, isVideos }: Listing): boolean => folder >= 0 && !isVideos

async function getFoldersBCF(listing: Listing): Promise<QueryResult> {
  return database.getData(sql`SELECT cFileTypeId, name, parentId FROM cFileType
    WHERE active = 1 AND parentId = ${hasFolders(listing) ? listing.folder : null} ORDER BY name`)
}

const videoNames = ['.mp4', '.m4v', '.mv4', '.mov']

function fileConditions(listing: Listing): Sql {
  const { folder, text, accounts, isVideos } = listing
  const conditions = [sql`file.active = 1`]
  if (accounts) conditions.push(sql`file.cAccountId IN (${list(accounts)})`)
  if (hasFolders(listing)) conditions.push(sql`file.cFileTypeId = ${folder}`)
  if (text) conditions.push(sql`(${contains(sql`file.title`, text)} OR ${contains(sql`file.nameFile`, text)})`)
  if (isVideos)
    conditions.push(
      sql`(${joinSql(
        videoNames.map((ending) => sql`file.nameFile LIKE ${`%${ending}%`}`),
        ' OR ',
      )})`,
    )
  return joinSql(conditions, ' AND ')
}

async function getFilesBCF(listing: Listing): Promise<QueryResult> {
  return database.getData(sql`SELECT cFileId, file.cFileTypeId, title, nameFile, fileDate, folder.name AS FileTypeName
    FROM cFile file LEFT JOIN cFileType folder ON folder.cFileTypeId = file.cFileTypeId AND folder.active = 1
    WHERE ${fileConditions(listing)} ORDER BY title, cFileId`)
}

const wayTo = (cFileTypeId: number, title: string, parentId = 0, typeimg: IconName = 'filemgr'): BrowserRow => ({
  cFileId: 0,
  cFileTypeId,
  title,
  nameFile: '',
  fileDate: '',
  FileTypeName: title,
  parentId,
  typeimg,
})

/** The way back, then the folders, then the files. */
function getFilesVCF(
  [foldersFound, filesFound]: [QueryResult, QueryResult],
  { folder, parent = 0, isVideos }: Listing,
): BrowserRow[] {
  const back =
    folder === folders.everywhere
      ? wayTo(folders.top, Lang.trans('Clear Search'), 0, 'back')
      : wayTo(parent, Lang.trans('Back'), 0, 'back')
  return [
    ...(folder === folders.top ? [] : [back]),
    ...foldersFound
      .records<FolderRow>()
      .map(({ cFileTypeId, name, parentId }) => wayTo(cFileTypeId, name ?? '', parentId)),
    ...filesFound
      .records<StoredFile>()
      .map((file) => ({
        ...file,
        title: file.title || file.nameFile || '',
        nameFile: file.nameFile ?? '',
        fileDate: file.fileDate ?? '',
        FileTypeName: file.FileTypeName ?? '',
        parentId: 0,
        typeimg: fileIcon(file.nameFile ?? ''),
      })),
    ...(folder === folders.top && !isVideos ? [wayTo(folders.savedReports, Lang.trans('Saved_Reports'))] : []),
  ]
}

export interface ItemFile {
  title: string
  nameFile: string
}

/** What there is to read about a product, besides its own picture. */
async function getItemFilesBCF({ cItemId }: { cItemId: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT title, nameFile
    FROM cItemFileXref link JOIN cFile file ON file.cFileId = link.cFileId
    WHERE link.cItemId = ${cItemId} AND link.active = 1
      AND link.isPrimary <> 1 AND link.isPrimary <> '' AND file.active = 1 ORDER BY title`)
}

interface ImageMap {
  Id: number
  name: string
  /** Its description. */
  code: string
  /** The page itself. */
  miscId: string
}

async function getImageMapBCF({ type }: { type: number }): Promise<QueryResult> {
  return database.getData(sql`SELECT cImageMapId AS Id, coalesce(name, '') AS name, description AS code,
      coalesce(data, '') AS miscId
    FROM cImageMap WHERE active = 1 AND cImageMapTypeId = ${type}`)
}

const documentCommands = registerCommands({
  getFiles: command([getFoldersBCF, getFilesBCF], getFilesVCF),
  getItemFiles: command([getItemFilesBCF], ([found]: [QueryResult]): ItemFile[] => found.records()),
  getImageMap: command([getImageMapBCF], ([found]: [QueryResult]): ImageMap[] => found.records()),
})

declare module '../../framework/commands' {
  interface Commands extends CommandsOf<typeof documentCommands> {}
}
