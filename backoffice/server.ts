import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { currentbuild } from '../src/framework/environment'
import { sendAppFile } from './appFiles'
import { createChannels } from './channel'
import { noticePage } from './colleagues'
import type { CompanySize } from './company/sampleCompany'
import { visitPhoto } from './calls'
import { claim } from './dataFolder'
import { deskSection } from './desk'
import { recoveryFile } from './deviceDatabase'
import { EVERY_REQUEST, fault, isFaultKind, type Fault, type Faults } from './faults'
import type { Body } from './fileIn'
import { cloudFile, officeFile } from './files'
import { companyLogo } from './logo'
import { ATTACHMENT, attachment, mailPage } from './mail'
import { sendMapPart } from './map'
import { openOfficeDatabase } from './officeDatabase'
import { officePage } from './officePage'
import { BadRequest, decode, readKeys, type Keys } from './protocol'
import { checkForm, type Arrived } from './requestForm'
import { login, procedures, refusal, requests, SLOGAN, type Office } from './requests'
import { reportPages, reportParameters, REPORTS, viewReport } from './reports/reportServer'
import { storedPhoto } from './uploads/photos'
import { FILE as RECEIVED_FILE, receivedPage } from './uploads/receivedPage'
import { SCREEN, screenOf } from './screens'
import type { User } from './users'
import { warehousePage } from './warehouse'

interface OfficeOptions {
  /** 0 takes any free port. */
  port: number
  company: CompanySize
  /** The SQLite file that keeps the office's data; it is made when it doesn't exist. */
  dataFile: string
  /** The built app. */
  appFolder: string
  /** Only this machine reaches the office, unless another address is given. */
  host?: string
}

const SERVICE = '/zorws/'
const CLOUD = `${SERVICE}cloud/`
const MAP = `${SERVICE}map/`
/** The company's logos for its printed documents. */
const LOGOS = `${SERVICE}ZOR/site/images/logos/`
/** The request kind whose answer is a file. */
const FILE = 'download'
const MOST_BYTES = 64 * 1024 * 1024

async function readBody(request: IncomingMessage): Promise<Body> {
  const parts: Buffer[] = []
  let bytes = 0
  for await (const part of request as AsyncIterable<Buffer>) {
    bytes += part.length
    if (bytes > MOST_BYTES) throw new BadRequest('Too large', 413)
    parts.push(part)
  }
  return { type: request.headers['content-type'] ?? '', content: Buffer.concat(parts) }
}

const NO_BODY: Body = { type: '', content: Buffer.alloc(0) }

/** Records and files come as they are, everything else as keys. */
const hasKeys = ({ type }: Body) => !/^(text\/xml|multipart\/)/.test(type)

function send(response: ServerResponse, status: number, text: string, type = 'text/plain') {
  response.writeHead(status, { 'Content-Type': `${type}; charset=utf-8`, 'Cache-Control': 'no-store' }).end(text)
}

/** The address that the caller used, so that a browser stays on one origin whatever name it knows the office by. */
function addressOf({ headers }: IncomingMessage) {
  const host = headers.host ?? 'localhost'
  const isOwnPage = headers.origin?.endsWith(`://${host}`)
  return `${isOwnPage ? headers.origin : `http://${host}`}${SERVICE}`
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

/** The office's page and the databases for recovery show customers' data without a login: to this machine only. */
function refuseOthers({ socket }: IncomingMessage) {
  if (socket.remoteAddress !== socket.localAddress) {
    throw new BadRequest('This opens on the machine of the office only', 403)
  }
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
async function answerReports(response: ServerResponse, office: Office, faults: Faults, page: string, { keys, body }: {
  keys: Keys
  body: Body
}) {
  if (!Object.values(reportPages).includes(page)) throw new BadRequest('Not found', 404)
  if (await fails(response, faults.get(page) ?? faults.get(EVERY_REQUEST), page)) return
  if (page === reportPages.parameters) send(response, 200, reportParameters(office.db, body.content.toString('utf8')))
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

/** Starts the back office: the web service, its page for people, and the app itself. */
export async function startOffice({ port, company, dataFile, appFolder, host }: OfficeOptions) {
  const letGo = await claim(dataFile)
  const db = await openOfficeDatabase(dataFile, company).catch((problem: unknown) => {
    letGo()
    throw problem
  })
  const faults: Faults = new Map()
  const channels = createChannels()

  async function handle(request: IncomingMessage, response: ServerResponse) {
    const [pathname, ...rest] = (request.url ?? '/').split('?')
    const query = rest.join('?')
    const post = request.method === 'POST'
    const read = async () => {
      const body = post ? await readBody(request) : NO_BODY
      const form = hasKeys(body) ? body.content.toString('utf8') : ''
      const arrived: Arrived = {
        method: request.method, query, address: readKeys(query), form: readKeys(form), type: body.type,
        bytes: body.content.length,
      }
      return { body, arrived, keys: readKeys(query, form) }
    }
    if (pathname === `${SERVICE}Getdata.aspx`) {
      await answer(response, { db, serviceAddress: addressOf(request) }, faults, await read())
    } else if (pathname.startsWith(REPORTS)) {
      await answerReports(response, { db, serviceAddress: '' }, faults, pathname.slice(REPORTS.length), await read())
    } else if (pathname.startsWith(CLOUD)) {
      const { keys } = await read()
      const path = pathname.slice(CLOUD.length)
      await sendFile(response, { db, serviceAddress: '' }, keys, (user) => cloudFile(db, user, path, keys))
    } else if (pathname === `${SERVICE}downloadfile.aspx` && readKeys(query).get('type') === 'report') {
      const keys = readKeys(query)
      await sendFile(response, { db, serviceAddress: '' }, keys, (user) => visitPhoto(db, user, keys))
    } else if (pathname === `${SERVICE}downloadfile.aspx`) {
      refuseOthers(request)
      sendContent(response, await recoveryFile({ db, serviceAddress: addressOf(request) }, readKeys(query)))
    } else if (pathname.startsWith(MAP) && !post) {
      sendMapPart(response, db, pathname.slice(MAP.length), readKeys(query))
    } else if (pathname.startsWith(LOGOS)) {
      send(response, 200, companyLogo(SLOGAN), 'image/svg+xml')
    } else if (pathname === `${SERVICE}version.aspx`) {
      send(response, 200, currentbuild)
    } else if (pathname === '/office/fault' && post) {
      refuseOthers(request)
      switchFault(faults, (await read()).keys)
      response.writeHead(303, { Location: '/office' }).end()
    } else if (pathname.startsWith(ATTACHMENT)) {
      refuseOthers(request)
      sendContent(response, attachment(db, pathname))
    } else if (pathname.startsWith(RECEIVED_FILE)) {
      refuseOthers(request)
      const [account, name] = pathname.slice(RECEIVED_FILE.length).split('/').map(decode)
      const file = storedPhoto(db, Number(account), name)
      if (!file) throw new BadRequest('No such file', 404)
      sendContent(response, file)
    } else if (pathname.startsWith(SCREEN)) {
      refuseOthers(request)
      sendContent(response, screenOf(decode(pathname.slice(SCREEN.length))))
    } else if (pathname === '/office') {
      refuseOthers(request)
      const from = Number(readKeys(query).get('from')) || 0
      const received = [warehousePage(db), noticePage(), mailPage(db), receivedPage(db, from)].join('')
      send(response, 200, officePage(faults, whatCanFail, { desk: deskSection(db), received }), 'text/html')
    } else if (/^\/(publish|v2)\//.test(pathname) && !post) {
      const closed = new AbortController()
      response.once('close', () => closed.abort())
      send(response, 200, await channels(pathname, readKeys(query), closed.signal), 'application/json')
    } else if (request.method === 'GET' || request.method === 'HEAD') {
      await sendAppFile(response, appFolder, pathname)
    } else {
      throw new BadRequest('Not found', 404)
    }
  }

  const server = createServer((request, response) => {
    handle(request, response).catch((problem: unknown) => {
      if (response.headersSent || response.destroyed) return
      if (problem instanceof BadRequest) return send(response, problem.status, problem.message)
      // Never the request itself: it carries the password.
      console.error(problem)
      send(response, 500, 'Internal Server Error')
    })
  })
  try {
    await new Promise<void>((started, failed) =>
      server.once('error', failed).listen(port, host ?? '127.0.0.1', started))
  } catch (problem) {
    db.close()
    letGo()
    throw problem
  }

  return {
    url: `http://${host ?? 'localhost'}:${(server.address() as AddressInfo).port}`,
    async stop() {
      const closed = new Promise((done) => server.close(done))
      server.closeAllConnections()
      await closed
      db.close()
      letGo()
    },
  }
}
