/*
 * Renders a message whose body tries to run script in two ways, and checks that neither reaches
 * the page and that a carriage return becomes a line break.
 */
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { makeRecord } from '../../database/models'
import { MessageView } from './frmMessages'

let dispose = (): void => {}
afterEach(() => dispose())

it('runs nothing that a message holds', async () => {
  const page = globalThis as { touched?: boolean }
  const touch = 'try { parent.touched = true } catch {}; parent.postMessage(1, "*")'
  const heard: unknown[] = []
  // Listening starts before the frame exists, so no early message is missed; `frame` is read only
  // once a message arrives.
  addEventListener('message', ({ source, data }) => { if (source === frame.contentWindow) heard.push(data) })
  const message = makeRecord('Message', { subject: 'News', message: `<script>${touch}</script><img src="data:," onerror='${touch}'>one\rtwo` })
  dispose = render(() => <MessageView message={message} />, document.body)
  const frame = document.querySelector('iframe')!
  await new Promise((loaded) => frame.addEventListener('load', loaded))
  // Leaves time after loading for the image's error handler and for posted messages.
  await new Promise((later) => setTimeout(later, 200))
  expect([page.touched, heard]).toEqual([undefined, []])
  expect(frame.srcdoc).toContain('one<br>two')
})
