import { session } from '../database/state'
import { encodePairs, HttpFailure, isSafeAddress, post } from '../framework/http'
import { readFile, saveFile } from './files'

/** Fetches a file into the documents folder. */
export async function downloadFile(address: string, path: string, signal?: AbortSignal): Promise<void> {
  if (!isSafeAddress(address)) throw new HttpFailure('A file must come from an address that begins with https')
  let content: Blob
  try {
    const reply = await fetch(address, { signal, cache: 'no-store', credentials: 'omit', referrerPolicy: 'no-referrer' })
    if (!reply.ok) throw new HttpFailure(`The file's server answered ${reply.status}`, reply.status)
    content = await reply.blob()
  } catch (failure) {
    throw failure instanceof HttpFailure ? failure : new HttpFailure('The file did not arrive')
  }
  await saveFile(path, content)
}

export interface Upload {
  /** Where the file lies in the documents folder. */
  path: string
  cAccountId: string | number
  isTask?: boolean
}

/** The request that carries a file: who sends it in the address, the file in a form. */
export function uploadRequest({ path, cAccountId, isTask }: Upload, content: Blob): { address: string; form: FormData } {
  const name = path.slice(path.lastIndexOf('/') + 1)
  const type = /\.pdf/i.test(path) ? 'application/octet-stream' : 'image/jpeg'
  const form = new FormData()
  form.append('file', new Blob([content], { type }), name)
  form.append('value1', 'test')
  form.append('value2', 'param')
  const query = encodePairs([['table', isTask ? 'uploadTaskFile' : 'uploadFile'], ['cAccountId', cAccountId], ['fileName', name]])
  return { address: `${session.webservice}Getdata.aspx?${query}${session.loginData}`, form }
}

/** Sends a stored photo or document to the office; rejects unless it arrived. */
export async function uploadFile(upload: Upload, signal?: AbortSignal): Promise<void> {
  const content = await readFile(upload.path)
  if (!content) throw new HttpFailure('The file is not on this device', 404)
  const { address, form } = uploadRequest(upload, content)
  await post(address, form, undefined, { signal })
}
