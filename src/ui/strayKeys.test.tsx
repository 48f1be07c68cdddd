/*
 * Checks which keys may answer a message that has just come up. The first tests hand made-up key
 * events straight to the listener of `ignoreStrayKeys`, so that their times can be set freely. The
 * last one presses real keys in a mounted `MessageBox`, which `beforeEach` renders and `afterEach`
 * removes.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { confirm, MessageBox } from './'
import { ignoreStrayKeys } from './strayKeys'
import './styles/index.css'

let end = (): void => {}
beforeEach(() => { end = render(() => <MessageBox />, document.body) })
afterEach(() => end())

/** Whether the last of the keys would answer; each comes so many milliseconds after the message. */
function answers(isTyped: boolean, ...keys: [key: string, time: number, repeat?: boolean][]): boolean {
  const shown = performance.now()
  const listen = ignoreStrayKeys(isTyped)
  let isHeard = false
  for (const [key, time, repeat = false] of keys) {
    const preventDefault = (): void => { isHeard = false }
    const event = { key, repeat, timeStamp: shown + time, preventDefault, stopPropagation: () => {} }
    // Set anew for each key, so that only the last one counts; the listener calls `preventDefault`
    // within the call below when it swallows a key.
    isHeard = true
    listen(event as unknown as KeyboardEvent)
  }
  return isHeard
}

it.each<[string, boolean, boolean, ...[string, number, boolean?][]]>([
  ['Enter, once the question was read', true, false, ['Enter', 900]],
  ['the second half of a double press', false, false, ['Enter', 200]],
  ['a key that is held from before', false, false, ['Enter', 900, true]],
  ['a blank of a typed text', true, true, [' ', 200]],
  ['Enter behind a typed text', true, true, ['5', 900], ['Enter', 960]],
])('%s answers: %s', (_, isHeard, isTyped, ...keys) => expect(answers(isTyped, ...keys)).toBe(isHeard))

it('a question opens on "Yes", and one whose "Yes" is final on "No"', async () => {
  for (const [yes, expected] of [['harmless', true], ['final', false]] as const) {
    const answer = confirm(yes, 'Warning', 'Delete it?')
    await userEvent.keyboard('{Enter}')
    // 450 outlasts the 400 of `READING`, so the second Enter comes late enough to count.
    await new Promise((resolve) => setTimeout(resolve, 450))
    await userEvent.keyboard('{Enter}')
    expect(await answer).toBe(expected)
  }
})
