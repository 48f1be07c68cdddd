import type { OutgoingHttpHeaders, ServerResponse } from 'node:http'
import { pipeline } from 'node:stream'
import { createGzip } from 'node:zlib'

/** Less goes in one packet anyway. */
const WORTH_PACKING = 1400

/** Packed harder, lists of records shrink little more, and on a fast line the packing is what one waits for. */
const QUICK = 3

const isPackable = (type: string) => /^text\/|json|wasm|svg/.test(type)

/** Sends a reply packed to whoever can unpack it. Lists of records shrink to an eighth, and the wait for them too. */
export function sendPacked(
  response: ServerResponse, status: number, headers: OutgoingHttpHeaders & { 'Content-Type': string }, content: Buffer,
) {
  const takesPacked = /\bgzip\b/.test(String(response.req.headers['accept-encoding']))
  if (!takesPacked || content.length < WORTH_PACKING || !isPackable(headers['Content-Type'])) {
    return void response.writeHead(status, { ...headers, 'Content-Length': content.length }).end(content)
  }
  response.writeHead(status, { ...headers, 'Content-Encoding': 'gzip', Vary: 'Accept-Encoding' })
  const packer = createGzip({ level: QUICK })
  // Whoever hangs up ends the packing as well.
  pipeline(packer, response, () => {})
  packer.end(content)
}
