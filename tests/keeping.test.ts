/*
 * Checks that the app still opens from what the device has kept, after a line that drops, a server
 * that answers wrongly, or storage that is full. The first two tests put a small server between
 * device and office which passes requests on and disturbs some of those that follow the request
 * for `/sw.js`. They then take the network away and reload, so that only kept files can answer.
 */
import { createServer, request as send } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, it } from 'vitest'
import { useCompany } from './device'

const company = useCompany()
const DROP = 2500

/** The line between a device and the office. From the `cutAt`th file that the device keeps on, it is gone for a while. */
async function openLine(office: string, cutAt: number) {
  let isDown = false
  // Adding to -Infinity changes nothing, so files fetched before `/sw.js` is asked for are not
  // counted. From there the count starts at 0: with a `cutAt` of 20, nineteen fetches pass and the
  // twentieth cuts the line.
  let kept = -Infinity
  const server = createServer((request, response) => {
    if (request.url === '/sw.js') kept = 0
    else if (request.headers['sec-fetch-dest'] === 'empty' && ++kept === cutAt) {
      isDown = true
      server.closeAllConnections()
      setTimeout(() => { isDown = false }, DROP)
    }
    // The socket is destroyed without any status, so the browser meets a network failure and not
    // an answer.
    if (isDown) return void request.socket.destroy()
    const { method, headers, url } = request
    request.pipe(send(office + url, { method, headers }, (reply) => {
      response.writeHead(reply.statusCode!, reply.headers)
      reply.pipe(response)
    }))
  })
  await new Promise<void>((ready) => { server.listen(0, '127.0.0.1', ready) })
  // Browsers allow service workers over plain http only on the local machine. Port 0 above lets
  // the system pick a free port, which is read here.
  return { address: `http://localhost:${(server.address() as AddressInfo).port}`, wasCut: () => kept >= cutAt, server }
}

it('the app is kept whole though the line drops meanwhile, and opens without a network', async () => {
  const device = await company().newDevice()
  const line = await openLine(company().office.url, 20)
  const { page } = device
  const opens = () => page.getByRole('button', { name: 'Next' }).waitFor()
  await page.goto(line.address)
  await opens()
  // Going offline before the cut would test an undisturbed line.
  await expect.poll(line.wasCut).toBe(true)
  await device.goOffline()
  line.server.close()
  // `close` only refuses new connections; those still open have to be ended as well.
  line.server.closeAllConnections()
  await page.reload()
  await opens()
  // A file that nobody has opened yet.
  await page.evaluate(async () => {
    const [icon, sound] = await Promise.all([fetch('icon-512.png'), fetch('sounds/scan.mp3')])
    if (!icon.ok || !sound.ok) throw new Error('Not kept')
  })
})

it('a server that answers everything with a page for a while leaves none of them in place of the app', async () => {
  const device = await company().newDevice()
  const { page } = device
  const opens = () => page.getByRole('button', { name: 'Next' }).waitFor()
  let isKeeping = false
  let pages = 0
  const server = createServer((request, response) => {
    const { method, headers, url } = request
    isKeeping ||= url === '/sw.js'
    // The page comes with status 200, so a look at the status alone would take it for the file
    // that was asked for.
    if (isKeeping && url !== '/sw.js' && headers['sec-fetch-dest'] === 'empty' && pages < 5) {
      pages++
      return void response.writeHead(200, { 'Content-Type': 'text/html' }).end('We are back soon.')
    }
    request.pipe(send(company().office.url + url, { method, headers }, (reply) => {
      response.writeHead(reply.statusCode!, reply.headers)
      reply.pipe(response)
    }))
  })
  await new Promise<void>((ready) => { server.listen(0, '127.0.0.1', ready) })
  await page.goto(`http://localhost:${(server.address() as AddressInfo).port}`)
  await opens()
  await device.goOffline()
  // Fewer than five would mean that the disturbance had not fully taken place.
  expect(pages).toBe(5)
  server.close()
  server.closeAllConnections()
  await page.reload()
  await opens()
})

it('a device without any room left still opens the app', async () => {
  const { page, context, start } = await company().newDevice()
  const opens = () => page.getByRole('button', { name: 'Next' }).waitFor()
  await start()
  await opens()
  // The quota of one byte is set for an origin, which is known only once the page has been loaded.
  const quota = { origin: new URL(page.url()).origin, quotaSize: 1 }
  await (await context.newCDPSession(page)).send('Storage.overrideQuotaForOrigin', quota)
  await page.reload()
  await opens()
})
