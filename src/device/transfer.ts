import { session } from '../database/state'
import {
  encodePairs, fetchAs, HttpFailure, sendForm, type HttpOptions, type SendOptions,
} from '../framework/http'
import { readFile, saveFile } from './files'

interface FetchOptions extends HttpOptions {
  redirect?: RequestRedirect
}

/** Fetches a file without storing it. */
export const fetchFile = (address: string, { redirect, ...options }: FetchOptions = {}): Promise<Blob> =>
  fetchAs(address, { redirect }, options, (reply) => reply.blob())

/** The same of a file whose name is known: some servers send a page in its place, as if all were well. */
export async function fetchNamed(address: string, name: string, options?: FetchOptions): Promise<Blob> {
  const file = await fetchFile(address, options)
  if (file.type.startsWith('text/html') && !/\.html?$/.test(name)) throw new HttpFailure('A page came instead', 404)
  return file
}

/** Fetches a file into the documents folder. */
export const downloadFile = async (address: string, path: string, options?: FetchOptions): Promise<void> =>
  saveFile(path, await fetchNamed(address, path, options))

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
