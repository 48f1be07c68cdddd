import { downloads } from './downloads'
import { BadRequest, type Keys } from './protocol'
import { isScreen } from './screens'
import { uploadKinds } from './uploads/kinds'

/** A request's parts as they arrived. */
export interface Arrived {
  method?: string
  /** What the address says behind its question mark. */
  query: string
  address: Keys
  form: Keys
  type: string
  bytes: number
}

/** Servers refuse long addresses: a record that would need more characters travels as a form. */
const LONGEST_QUERY = 2000

/** Who asks for what, where no user is logged in yet. */
const withoutLogin = ['cfg', 'cUserConfig', 'resetpwd', 'sendNotification']
const loginKeys = ['db', 'id', 'pw', 'cContactId', 'cEmployeeId', 'spltid', 'v', 'appId']
/** Records of no kind of its own: what was picked. */
const PICKED = 'fufillOrder'
/** Lists that screens read by their address alone. */
const lists = ['spGetChatContacts', 'activityResultAll', 'EmployeeOrgTree']
const listKeys = ['spName', 'params', 'table', 'db', 'id', 'pw']
const MAIL = 'sendEmail'
const mailFields = ['to', 'from', 'subject', 'body']
const photos = ['uploadFile', 'uploadTaskFile']
/** A test may ask for a failure in the address of any request. */
const testKeys = ['fault', 'seconds', 'record']

function need(isRight: boolean, problem: string): void {
  if (!isRight) throw new BadRequest(problem)
}

function needKeys(keys: Keys, names: string[]): void {
  const missing = names.filter((name) => !keys.has(name))
  need(!missing.length, `The request lacks ${missing.join(', ')}`)
}

const isForm = ({ address, form }: Arrived): boolean =>
  form.size > 0 && [...address.keys()].every((name) => testKeys.includes(name))

function checkUpload(kind: string, arrived: Arrived): void {
  const { query, address, type, bytes } = arrived
  if (photos.includes(kind)) {
    need(type.startsWith('multipart/form-data'), 'A file travels in a form with parts, its keys in the address')
  } else if (!uploadKinds[kind]?.fields) {
    need(address.has('table') && type.startsWith('text/xml'), 'A document travels as XML, its keys in the address')
  } else if (bytes) {
    need(isForm(arrived) && bytes > LONGEST_QUERY, 'A record travels in the address, a long one as a form')
  } else need(query.length <= LONGEST_QUERY, 'The address is too long')
}

/** Who sends it stands in the address; a mail with a file has everything else there, too. */
function checkMail({ address, form, type }: Arrived): void {
  need(address.has('table'), 'A mail names its kind and its sender in the address')
  if (type.startsWith('multipart/form-data')) return needKeys(address, [...mailFields, 'fileName'])
  need([...form.keys()].join() === mailFields.join(), `A mail is a form with ${mailFields.join(', ')}`)
}

function checkDownload(kind: string, keys: Keys): void {
  const { procedure, namesDate = !procedure, paged } = downloads[kind]
  if (namesDate) needKeys(keys, ['SyncFlag', 'lastSync'])
  if (paged) needKeys(keys, ['currentPage', 'pageSize'])
  if (!procedure) return
  const [name, ...params] = procedure
  const given = keys.get('params')?.split('|').length ?? 0
  const isRight = keys.get('spName') === name && given === params.length
  need(isRight, `${kind} is asked of ${name} with ${params.length} arguments`)
}

/** Takes each kind of request in its own form only: what works here must work at every other office. */
export function checkForm(kind: string, arrived: Arrived, keys: Keys): void {
  if (lists.includes(kind)) {
    need(arrived.method === 'GET', 'A list is read with GET')
    return needKeys(arrived.address, listKeys)
  }
  if (isScreen(keys)) {
    return needKeys(arrived.address, ['username', 'udId', 'token', ...(arrived.bytes ? ['orientation'] : [])])
  }
  need(arrived.method === 'POST', 'Requests are posted')
  if (!withoutLogin.includes(kind)) needKeys(keys, loginKeys)
  if (kind === MAIL) return checkMail(arrived)
  if (kind === PICKED || photos.includes(kind) || Object.hasOwn(uploadKinds, kind)) return checkUpload(kind, arrived)
  need(isForm(arrived), 'The request travels as a form')
  if (Object.hasOwn(downloads, kind)) checkDownload(kind, keys)
}
