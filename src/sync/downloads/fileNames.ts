import { config } from '../../config'
import { GetSetting } from '../../database/settings'
import { session } from '../../database/state'
import { extensionOf, localName, storedPath, thumbnailName } from '../../device/storedFiles'
import { isBOJ, isQEL } from '../../framework/environment'
import { encodePairs } from '../../framework/http'

/** A scanned "report.PDF.jpg" is a document, and so is whatever belongs to a customer. */
export const isPicture = (name: string, cAccountId: number): boolean =>
  cAccountId === 0 && /^(png|jpg)$/.test(extensionOf(name)) && !/\.pdf/i.test(name)

/** A file that the office lists and the device lacks. */
export interface ListedFile {
  id: number
  name: string
  cAccountId: number
  /** The product that the picture shows. */
  cItemId: number
  isTask?: boolean
}

export interface Transfer {
  address: string
  path: string
}

/** The container of the company's files in the cloud. Files of tasks lie in one that all companies share. */
const TASK_CONTAINER = '1000'
const container = (isTask: boolean): string =>
  (isTask ? TASK_CONTAINER : (isBOJ && GetSetting('CloudFileContainer')) || GetSetting('cAccountId'))

function fromCloud(folders: (string | number)[], name: string, isTask = false): string {
  const path = [container(isTask), ...folders, name].map(encodeURIComponent).join('/')
  return `${config.cloudFiles || `${session.webservice}cloud/`}${path}?${session.loginData.slice(1)}`
}

function fromOffice(fields: [string, string | number][]): string {
  return `${session.webservice}Getdata.aspx?${encodePairs([['table', 'download'], ...fields])}${session.loginData}`
}

const isSharp = (): boolean => (globalThis.devicePixelRatio ?? 1) > 1

/** Where a file comes from and goes to; a picture of a product brings its thumbnail. */
export function transfersOf({ id, name, cAccountId, cItemId, isTask }: ListedFile): Transfer[] {
  if (isTask) return [{ address: fromCloud([cAccountId], name, true), path: storedPath('task', name) }]
  const path = storedPath('document', localName(id, name))
  const isProduct = cItemId > 0 && isPicture(name, cAccountId)
  if (isQEL || isBOJ) {
    return [{ address: isProduct ? fromCloud(['Catalog', cItemId], name) : fromCloud([cAccountId], name), path }]
  }
  if (!isProduct) return [{ address: fromOffice([['type', 2], ['aId', cAccountId], ['filename', name]]), path }]
  const picture: [string, string | number][] = [['type', 'img'], ['iId', cItemId], ['filename', name]]
  const [width, height] = isSharp() ? [600, 400] : [300, 200]
  return [
    { address: fromOffice([...picture, ['size', isSharp() ? 2048 : 1024]]), path },
    {
      address: fromOffice([...picture, ['size', width], ['height', height]]),
      path: storedPath('document', thumbnailName(localName(id, name))),
    },
  ]
}
