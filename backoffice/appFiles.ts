import { readFile } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { extname, resolve, sep } from 'node:path'
import { sendPacked } from './packed'

const contentTypes: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.webmanifest': 'application/manifest+json',
  '.wasm': 'application/wasm',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.mp3': 'audio/mpeg',
  '.wav': 'audio/wav',
  '.txt': 'text/plain; charset=utf-8',
}

/** The file that a path names inside the folder; none for a path that leads out of it. */
function fileInside(folder: string, path: string): string | undefined {
  const root = resolve(folder)
  let file: string
  try {
    file = resolve(root, `.${decodeURIComponent(path)}`)
  } catch {
    return undefined
  }
  return file.startsWith(root + sep) ? file : undefined
}

/** Sends a file of the built app. Only those whose names carry a hash of their contents may be kept unasked. */
export async function sendAppFile(response: ServerResponse, folder: string, path: string) {
  const file = fileInside(folder, path === '/' ? '/index.html' : path)
  const content = file && (await readFile(file).catch(() => undefined))
  if (!content) return void response.writeHead(404, { 'Content-Type': 'text/plain; charset=utf-8' }).end('Not found')
  sendPacked(response, 200, {
    'Content-Type': contentTypes[extname(file)] ?? 'application/octet-stream',
    'Cache-Control': path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
    'X-Content-Type-Options': 'nosniff',
  }, content)
}
