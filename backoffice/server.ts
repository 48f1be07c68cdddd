import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { sendAppFile } from './appFiles'
import { playCompanies } from './companies'
import type { CompanySize } from './company/sampleCompany'
import { claim } from './dataFolder'
import { openOfficeDatabase } from './officeDatabase'
import { BadRequest, readKeys } from './protocol'
import { read, refuseOthers, refuseOtherSites, routesOf, send } from './routes'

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

/** Starts the back office: the web service, its page for people, and the app itself. */
export async function startOffice({ port, company, dataFile, appFolder, host }: OfficeOptions) {
  const letGo = await claim(dataFile)
  const db = await openOfficeDatabase(dataFile, company).catch((problem: unknown) => {
    letGo()
    throw problem
  })
  const played = playCompanies()
  const routes = routesOf(db, played)

  async function handle(request: IncomingMessage, response: ServerResponse) {
    const [pathname, ...rest] = (request.url ?? '/').split('?')
    const query = rest.join('?')
    const posts = request.method === 'POST'
    const route = routes.find(({ path, posts: wanted = posts }) =>
      wanted === posts && (path.endsWith('/') ? pathname.startsWith(path) : pathname === path))
    // Links may lead to the app and to the office's own page, whatever site they stand on.
    if (posts || (route && !route.isLocal)) refuseOtherSites(request)
    if (route?.isLocal) refuseOthers(request)
    if (route) {
      const name = pathname.slice(route.path.length)
      await route.answer({ request, response, pathname, name, keys: readKeys(query), read: () => read(request, query) })
    } else if (request.method === 'GET' || request.method === 'HEAD') {
      await sendAppFile(response, appFolder, pathname)
    } else {
      throw new BadRequest('Not found', 404)
    }
  }

  const server = createServer((request, response) => {
    // In a frame of another page, users would tap on what they don't see.
    response.setHeader('Content-Security-Policy', "frame-ancestors 'none'")
    handle(request, response).catch((problem: unknown) => {
      if (response.headersSent || response.destroyed) return
      if (problem instanceof BadRequest) return send(response, problem.status, problem.message)
      // Never the request itself: it carries the password.
      console.error(problem)
      send(response, 500, 'Internal Server Error')
    })
  })
  // A device on the same busy machine would send its next request on a connection that is just being closed.
  server.keepAliveTimeout = 600_000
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
    /** Gives a company further settings. */
    changeSettings: played.change,
    async stop() {
      const closed = new Promise((done) => server.close(done))
      server.closeAllConnections()
      await closed
      db.close()
      letGo()
    },
  }
}
