/*
 * Sends files from a page, where `sendForm` goes through `XMLHttpRequest`, and checks how it
 * reports progress and failures.
 */
import { expect, it, vi } from 'vitest'
import { sendForm, type SendOptions } from './http'

function formOf(size: number): FormData {
  const form = new FormData()
  form.append('file', new Blob([new Uint8Array(size)]), 'photo.jpg')
  return form
}

it('a file that is on its way gives signs of life, and can be called off', async () => {
  const onProgress = vi.fn()
  const send = (options: SendOptions) => sendForm(`${location.origin}/`, formOf(3_000_000), options)
  await expect(send({ onProgress })).rejects.toMatchObject({ status: 404 })
  expect(onProgress).toHaveBeenCalled()
  // The first signal fires with the request already open; the second has fired beforehand, so no
  // request is made.
  for (const signal of [AbortSignal.timeout(1), AbortSignal.abort()]) {
    await expect(send({ signal })).rejects.toThrow('called off')
  }
  await expect(sendForm('http://nowhere.example/', formOf(1))).rejects.toThrow('safe address')
})
