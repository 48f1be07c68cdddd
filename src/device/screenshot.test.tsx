/*
 * Compares screenshots of a page with three inputs: text in the two secret ones must leave the
 * picture as it was, text in the plain one must change it.
 */
import { expect, it } from 'vitest'
import { SaveScreenshot } from './screenshot'

const pictureOf = async (): Promise<string> => {
  const bytes = new Uint8Array(await (await SaveScreenshot(1, 1)).arrayBuffer())
  // Length and hash stand for the whole picture, so a failure prints no endless bytes.
  return String(bytes.length) + String(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)))
}

it('shows what is typed, but nothing that is secret', async () => {
  document.body.innerHTML = '<input id="name"><input id="password" type="password"><input id="card" data-secret>'
  const type = (id: string): void => { document.querySelector<HTMLInputElement>(`#${id}`)!.value = '4711' }
  const empty = await pictureOf()
  for (const secret of ['password', 'card']) type(secret)
  expect(await pictureOf()).toBe(empty)
  type('name')
  expect(await pictureOf()).not.toBe(empty)
})
