import type { IncomingMessage, ServerResponse } from 'node:http'
import { isIP } from 'node:net'
import type { Database } from 'node-sqlite3-wasm'
import { setTimeout as pause } from 'node:timers/promises'
import { currentbuild } from '../src/framework/environment'
import { isLoopback } from '../src/framework/http'
import { visitPhoto } from './calls'
import { createChannels } from './channel'
import { noticePage } from './colleagues'
import type { PlayedCompanies } from './companies'
import { deskSection } from './desk'
import { recoveryFile } from './deviceDatabase'
import { EVERY_REQUEST, fault, isFaultKind, type Fault, type Faults } from './faults'
import type { Body } from './fileIn'
import { cloudFile, officeFile } from './files'
import { companyLogo } from './logo'
import { ATTACHMENT, attachment, mailPage } from './mail'
import { sendMapPart } from './map'
import { officePage } from './officePage'
import { sendPacked } from './packed'
import { BadRequest, decode, readKeys, type Keys } from './protocol'
import { reportPages, reportParameters, REPORTS, viewReport } from './reports/reportServer'
import { checkForm, type Arrived } from './requestForm'
import { login, procedures, refusal, requests, SLOGAN, type Office } from './requests'
import { SCREEN, screenOf } from './screens'
import { storedPhoto } from './uploads/photos'
import { FILE as RECEIVED_FILE, receivedPage } from './uploads/receivedPage'
import type { User } from './users'
import { warehousePage } from './warehouse'

const SERVICE = '/zorws/'
const CLOUD = `${SERVICE}cloud/`
const MAP = `${SERVICE}map/`
/** The company's logos for its printed documents. */
const LOGOS = `${SERVICE}ZOR/site/images/logos/`
/** The request kind whose answer is a file. */
const FILE = 'download'
const MOST_BYTES = 64 * 1024 * 1024
/** Keys are read before anybody has logged in, and take their time. */
const MOST_OF_KEYS = 1024 * 1024

/** Records and files come as they are, everything else as keys. */
const hasKeys = (type: string) => !/^(text\/xml|multipart\/)/.test(type)

async function readBody(request: IncomingMessage): Promise<Body> {
  const type = request.headers['content-type'] ?? ''
  const most = hasKeys(type) ? MOST_OF_KEYS : MOST_BYTES
  const parts: Buffer[] = []
  let bytes = 0
  for await (const part of request as AsyncIterable<Buffer>) {
    bytes += part.length
    // Senders hear no answer before they have sent everything.
    if (bytes <= most) parts.push(part)
  }
  if (bytes > most) throw new BadRequest('Too large', 413)
  return { type, content: Buffer.concat(parts) }
}

const NO_BODY: Body = { type: '', content: Buffer.alloc(0) }

export function send(response: ServerResponse, status: number, text: string, type = 'text/plain') {
  const headers = { 'Content-Type': `${type}; charset=utf-8`, 'Cache-Control': 'no-store' }
  sendPacked(response, status, headers, Buffer.from(text))
}

/** The address that the caller used, so that a browser stays on one origin whatever name it knows the office by. */
function addressOf({ headers }: IncomingMessage) {
  const host = headers.host ?? 'localhost'
  const isOwn = headers.origin?.endsWith(`://${host}`)
  return `${isOwn ? headers.origin : `http://${host}`}${SERVICE}`
}

interface OfficeFile {
  type: string
  content: Buffer
}

function sendContent(response: ServerResponse, { type, content }: OfficeFile) {
  response.writeHead(200, {
    'Content-Type': type, 'Content-Length': content.length, 'Cache-Control': 'no-store',
  }).end(content)
}

async function sendFile(response: ServerResponse, office: Office, keys: Keys, find: (user: User) => OfficeFile) {
  const user = await login(office, keys)
  if (!user) throw new BadRequest('Wrong user name or password', 403)
  sendContent(response, find(user))
}

const isOwnPage = ({ headers: { host = '', origin } }: IncomingMessage): boolean =>
  !origin || origin.endsWith(`://${host}`)

/**
 * What another site sends from a user's browser never asks first: neither a form nor the address of a picture, which
 * names no origin.
 */
export function refuseOtherSites(request: IncomingMessage) {
  const isElsewhere = ['cross-site', 'same-site'].includes(String(request.headers['sec-fetch-site']))
  if (isElsewhere || !isOwnPage(request)) throw new BadRequest('This answers to its own pages only', 403)
}

/**
 * The office's page and the databases for recovery show customers' data without a login: to this machine only, and to
 * no site that its browser has open. Such a site can lead a name of its own here, but no address.
 */
export function refuseOthers(request: IncomingMessage) {
  const { socket, headers: { host = '' } } = request
  if (socket.remoteAddress !== socket.localAddress) {
    throw new BadRequest('This opens on the machine of the office only', 403)
  }
  const name = host.replace(/:\d+$/, '')
  const isOurs = isLoopback(name) || isIP(name.replace(/^\[|\]$/g, '')) > 0
  if (!isOurs || !isOwnPage(request)) throw new BadRequest('This opens from its own page only', 403)
}

/** True when a failure that somebody switched on was the answer. A slow one only waits. */
async function fails(response: ServerResponse, wanted: Fault | undefined, kind: string): Promise<boolean> {
  switch (wanted?.kind) {
    case 'silent':
      return true
    case 'refusal':
      send(response, 200, refusal(kind))
      return true
    case 'error':
      send(response, 500, 'Internal Server Error')
      return true
    case 'empty':
      send(response, 200, '')
      return true
    case 'notJson':
      send(response, 200, '<html><body>Service Unavailable</body></html>', 'text/html')
      return true
    case 'slow':
      await pause(wanted.seconds * 1000)
  }
  return false
}

/** Answers one request of the protocol, or fails in the way that somebody switched on. */
async function answer(
  response: ServerResponse, office: Office, faults: Faults, { arrived, keys, body }: {
    arrived: Arrived
    keys: Keys
    body: Body
  },
) {
  // A call of a stored procedure may leave its kind out.
  const kind = keys.get('table') ?? (keys.has('spName') ? 'General' : '')
  if (kind !== FILE) {
    if (!Object.hasOwn(requests, kind)) throw new BadRequest(`Unknown request: ${kind}`)
    checkForm(kind, arrived, keys)
  }
  const asked = keys.get('fault')
  const wanted = isFaultKind(asked)
    ? fault(asked, keys)
    : (faults.get(keys.get('spName') ?? '') ?? faults.get(kind) ?? faults.get(EVERY_REQUEST))
  if (await fails(response, wanted, kind)) return
  if (kind === FILE) return sendFile(response, office, keys, (user) => officeFile(office.db, user, keys))
  const refusedRecord = wanted?.kind === 'refusedRecord' ? wanted.record : undefined
  const text = await requests[kind]({ ...office, refusedRecord }, keys, body)
  if (wanted?.kind === 'dropped') response.destroy()
  else send(response, 200, text)
}

/** The report server: parameters are told to everybody, figures only to who has logged in. */
async function answerReports(response: ServerResponse, office: Office, faults: Faults, page: string, { keys, text }: {
  keys: Keys
  text: string
}) {
  if (!Object.values(reportPages).includes(page)) throw new BadRequest('Not found', 404)
  if (await fails(response, faults.get(page) ?? faults.get(EVERY_REQUEST), page)) return
  if (page === reportPages.parameters) send(response, 200, reportParameters(office.db, text))
  else await sendFile(response, office, keys, (user) => viewReport(office.db, user, keys))
}

/** Kinds of requests, the procedures that "General" stands for, and pages. */
const whatCanFail = [...Object.keys(requests), ...Object.keys(procedures), ...Object.values(reportPages)]

function switchFault(faults: Faults, keys: Keys) {
  const [kind, request] = [keys.get('kind'), keys.get('request') || EVERY_REQUEST]
  if (request !== EVERY_REQUEST && !whatCanFail.includes(request)) throw new BadRequest(`Unknown request: ${request}`)
  if (isFaultKind(kind)) faults.set(request, fault(kind, keys))
  else if (kind !== 'none') throw new BadRequest(`Unknown fault: ${kind}`)
  else if (request === EVERY_REQUEST) faults.clear()
  else faults.delete(request)
}

export async function read(request: IncomingMessage, query: string) {
  const body = request.method === 'POST' ? await readBody(request) : NO_BODY
  const text = hasKeys(body.type) ? body.content.toString('utf8') : ''
  const [address, form] = [readKeys(query), readKeys(text)]
  const arrived: Arrived = {
    method: request.method, query, address, form, type: body.type, bytes: body.content.length,
  }
  return { body, text, arrived, keys: new Map([...address, ...form]) }
}

interface Call {
  request: IncomingMessage
  response: ServerResponse
  pathname: string
  /** What the path says behind the part that its route names. */
  name: string
  /** Those of the address. */
  keys: Keys
  /** The body as well. */
  read: () => ReturnType<typeof read>
}

interface Route {
  /** The whole path or, with a "/" at its end, the beginning of many. */
  path: string
  /** Only what is posted, or only what isn't. */
  posts?: boolean
  /** Answers on the machine of the office only. */
  isLocal?: true
  answer: (call: Call) => unknown
}

/** What the office answers to, the service first. Everything else is a file of the app. */
export function routesOf(db: Database, companies: PlayedCompanies): Route[] {
  const faults: Faults = new Map()
  const channels = createChannels()
  const office: Office = { db, companies, serviceAddress: '' }
  const officeAt = (request: IncomingMessage): Office => ({ ...office, serviceAddress: addressOf(request) })

  const listen = async ({ response, pathname, keys }: Call) => {
    const closed = new AbortController()
    response.once('close', () => closed.abort())
    send(response, 200, await channels(pathname, keys, closed.signal), 'application/json')
  }

  return [
    {
      path: `${SERVICE}Getdata.aspx`,
      answer: async ({ request, response, read }) => answer(response, officeAt(request), faults, await read()),
    },
    {
      path: REPORTS,
      answer: async ({ response, name, read }) => answerReports(response, office, faults, name, await read()),
    },
    {
      path: CLOUD,
      async answer({ response, name, read }) {
        const { keys } = await read()
        await sendFile(response, office, keys, (user) => cloudFile(db, user, name, keys))
      },
    },
    {
      path: `${SERVICE}downloadfile.aspx`,
      async answer({ request, response, keys }) {
        if (keys.get('type') === 'report') return sendFile(response, office, keys, (user) => visitPhoto(db, user, keys))
        refuseOthers(request)
        sendContent(response, await recoveryFile(officeAt(request), keys))
      },
    },
    { path: MAP, posts: false, answer: ({ response, name, keys }) => sendMapPart(response, db, name, keys) },
    { path: LOGOS, answer: ({ response }) => send(response, 200, companyLogo(SLOGAN), 'image/svg+xml') },
    { path: `${SERVICE}version.aspx`, answer: ({ response }) => send(response, 200, currentbuild) },
    { path: '/publish/', posts: false, answer: listen },
    { path: '/v2/', posts: false, answer: listen },
    {
      path: '/office', isLocal: true,
      answer({ response, keys }) {
        const asked = Number(keys.get('from'))
        const from = Number.isSafeInteger(asked) ? asked : 0
        const received = [warehousePage(db), noticePage(), mailPage(db), receivedPage(db, from)].join('')
        const desk = deskSection(db, keys.get('company'))
        send(response, 200, officePage(faults, whatCanFail, { desk, received }), 'text/html')
      },
    },
    {
      path: '/office/fault', posts: true, isLocal: true,
      async answer({ response, read }) {
        switchFault(faults, (await read()).keys)
        response.writeHead(303, { Location: '/office' }).end()
      },
    },
    {
      path: ATTACHMENT, isLocal: true,
      answer: ({ response, pathname }) => sendContent(response, attachment(db, pathname)),
    },
    { path: SCREEN, isLocal: true, answer: ({ response, name }) => sendContent(response, screenOf(decode(name))) },
    {
      path: RECEIVED_FILE, isLocal: true,
      answer({ response, name }) {
        const [account, photo] = name.split('/').map(decode)
        const file = storedPhoto(db, Number(account), photo)
        if (!file) throw new BadRequest('No such file', 404)
        sendContent(response, file)
      },
    },
  ]
}
