import { session } from '../database/state'
import { encodePairs, HttpFailure, isSafeAddress, sendForm, type SendOptions } from '../framework/http'
import { readFile, saveFile } from './files'

interface FetchOptions {
  signal?: AbortSignal
  redirect?: RequestRedirect
  /** Called with every part that arrives; `total` is 0 when the server doesn't say it. */
  onProgress?: (bytes: number, total: number) => void
}

function counted(reply: Response, onProgress: NonNullable<FetchOptions['onProgress']>): Response {
  // The stated length of a reply that is packed for its journey is not that of the file.
  const total = reply.headers.has('Content-Encoding') ? 0 : Number(reply.headers.get('Content-Length'))
  let bytes = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(part, out) {
      onProgress((bytes += part.byteLength), total)
      out.enqueue(part)
    },
  })
  return new Response(reply.body?.pipeThrough(counter), { headers: reply.headers })
}

/** Fetches a file without storing it. */
export async function fetchFile(address: string, { onProgress, ...options }: FetchOptions = {}): Promise<Blob> {
  if (!isSafeAddress(address)) throw new HttpFailure('A file must come from an address that begins with https')
  try {
    const reply = await fetch(address, {
      ...options, cache: 'no-store', credentials: 'omit', referrerPolicy: 'no-referrer',
    })
    if (!reply.ok) throw new HttpFailure(`The file's server answered ${reply.status}`, reply.status)
    return await (onProgress ? counted(reply, onProgress) : reply).blob()
  } catch (failure) {
    throw failure instanceof HttpFailure ? failure : new HttpFailure('The file did not arrive')
  }
}

/** Fetches a file into the documents folder. */
export const downloadFile = async (address: string, path: string, options?: FetchOptions): Promise<void> =>
  saveFile(path, await fetchFile(address, options))

export interface Upload {
  /** Where the file lies in the documents folder. */
  path: string
  cAccountId: string | number
  isTask?: boolean
}

/** A file as the office takes it, with two fields that say nothing and belong to it. */
export function fileForm(name: string, content: Blob, type = 'application/octet-stream'): FormData {
  const form = new FormData()
  form.append('file', new Blob([content], { type }), name)
  form.append('value1', 'test')
  form.append('value2', 'param')
  return form
}

/** The request that carries a file: who sends it in the address, the file in a form. */
export function uploadRequest({ path, cAccountId, isTask }: Upload, content: Blob): {
  address: string
  form: FormData
} {
  const name = path.slice(path.lastIndexOf('/') + 1)
  const type = /\.pdf/i.test(path) ? undefined : 'image/jpeg'
  const query = encodePairs([
    ['table', isTask ? 'uploadTaskFile' : 'uploadFile'], ['cAccountId', cAccountId], ['fileName', name],
  ])
  return {
    address: `${session.webservice}Getdata.aspx?${query}${session.loginData}`, form: fileForm(name, content, type),
  }
}

/** Sends a stored photo or document to the office; rejects unless it arrived. */
export async function uploadFile(upload: Upload, options?: SendOptions): Promise<void> {
  const content = await readFile(upload.path)
  if (!content) throw new HttpFailure('The file is not on this device', 404)
  const { address, form } = uploadRequest(upload, content)
  await sendForm(address, form, options)
}
