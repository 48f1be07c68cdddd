import { GetSetting } from '../../database/settings'
import { session } from '../../database/state'
import { isReadable } from '../../device/documents'
import { saveFile } from '../../device/files'
import { storedPath } from '../../device/storedFiles'
import { fetchFile } from '../../device/transfer'
import { handleRequest } from '../../framework/commands'
import { encodePairs, HttpFailure, isSafeAddress, postForm, type Fields } from '../../framework/http'
import { GetRamdomNumber } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { PATIENCE, readList } from '../../sync/procedures'
import { askOffice, procedure, readRowLists, ReplyProblem, type Row } from '../../sync/protocol'
import { Refusal, type Option } from '../../ui'

/** What the reports ask of the office. */

/** The user, and whose work the user may look at. */
export async function readPeople(): Promise<Option[]> {
  const people = await readList('EmployeeOrgTree', 'spGetEmployeeOrgTree', [GetSetting('cContactId')])
  return people.map(({ Id, name }) => ({ value: String(Id), label: String(name) }))
}

/** A reply with two lists. Without the second one it was cut off: empty lists come as well. */
function readTwoLists(text: string): [Row[], Row[]] {
  const [first, second] = readRowLists(text)
  if (!second) throw new ReplyProblem(Lang.trans('The reply holds no second list'))
  return [first, second]
}

/** The groups of reports that the office renders, then the reports. */
export async function readCatalogue(): Promise<[groups: Row[], reports: Row[]]> {
  const before = procedure('spGetKelbrants', [GetSetting('userId')])
  return readTwoLists(await askOffice('cKelbrant', { before, timeout: PATIENCE }))
}

/** A page of the report server, which stands beside the web service. */
export const reportPage = (name: string, base = session.webservice): string =>
  `${base.replace('/zorwsi/', '/Kelbrants/').replace('/zorws/', '/Kelbrants/')}${name}`

/** The parameters of a report, then their valid values, as far as those follow from what the user has changed. */
export async function readParameters(
  path: string,
  changed: Map<string, string>,
): Promise<[parameters: Row[], valid: Row[]]> {
  const values = [...changed].flatMap(([name, value]): Fields => [
    ['params', name],
    ['values', value],
  ])
  const form: Fields = [['path', path], ['db', GetSetting('dbName')], ...values]
  return readTwoLists((await postForm(reportPage('GetParams.aspx'), form, { timeout: PATIENCE })).text)
}

/** The number makes every address another one: no browser shows an earlier report. */
function viewerAddress(keys: Fields, file: Fields = []): string {
  const tail = file.length ? `&${encodePairs(file)}` : ''
  const address = reportPage(`Viewer.aspx?${encodePairs(keys)}&${GetRamdomNumber()}${tail}${session.loginData}`)
  if (!isSafeAddress(address)) throw new HttpFailure('The report server has no safe address: it must begin with https')
  return address
}

/** In a window of its own, which learns nothing of the app: a frame may be refused, or lose its session. */
export const openReport = (keys: Fields): void => void window.open(viewerAddress(keys), '_blank', 'noopener,noreferrer')

/** Large reports take their time. */
export const SAVING = 120_000

/** Keeps a copy with the documents, and answers where it lies. */
export async function storeReport(keys: Fields, title: string): Promise<string> {
  const nameFile = `rpt${GetRamdomNumber()}.pdf`
  const address = viewerAddress(keys, [
    ['render', 'PDF'],
    ['filename', nameFile],
  ])
  const copy = await fetchFile(address, { redirect: 'error', timeout: SAVING }).catch(() => undefined)
  // A server that has no report may say so in a page.
  if (!copy || !(await isReadable(copy, nameFile))) throw new Refusal(Lang.trans('File Not found!'))
  const path = storedPath('document', nameFile)
  await saveFile(path, copy)
  await handleRequest('saveReport', { title, nameFile })
  return path
}
