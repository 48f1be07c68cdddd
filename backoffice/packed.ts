import type { OutgoingHttpHeaders, ServerResponse } from 'node:http'
import { gzipSync } from 'node:zlib'

/** Less goes in one packet anyway. */
const WORTH_PACKING = 1400

/** Packed harder, lists of records shrink little more, and on a fast line the packing is what one waits for. */
const QUICK = 3

const isPackable = (type: string) => /^text\/|json|wasm|svg/.test(type)

/**
 * Sends a reply packed to whoever can unpack it. Lists of records shrink to an eighth, and the wait for them too. Its
 * length tells Safari's engine of a line that broke off: without it, half a file may pass for a whole one.
 */
export function sendPacked(
  response: ServerResponse, status: number, headers: OutgoingHttpHeaders & { 'Content-Type': string }, content: Buffer,
) {
  const takesPacked = /\bgzip\b/.test(String(response.req.headers['accept-encoding']))
  const isPacked = takesPacked && content.length >= WORTH_PACKING && isPackable(headers['Content-Type'])
  const body = isPacked ? gzipSync(content, { level: QUICK }) : content
  const packing = isPacked ? { 'Content-Encoding': 'gzip', Vary: 'Accept-Encoding' } : {}
  response.writeHead(status, { ...headers, ...packing, 'Content-Length': body.length }).end(body)
}
