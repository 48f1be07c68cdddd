/*
 * Fills the hidden print page twice, then checks that the second document arrived whole, ran no
 * script and replaced the first frame.
 */
import { afterEach, expect, it } from 'vitest'
import { renderFramePrint, setFrameContent } from './printFrame'

afterEach(() => renderFramePrint(false))

it('a document is whole behind a number sign, and runs no script', async () => {
  await setFrameContent('<p>the last one</p>')
  const { document: page } = await setFrameContent('<p>Invoice #1001, 5% off</p><script>document.body.append("ran")</script>')
  // The script element follows the paragraph; had it run, its text would stand there instead of
  // null.
  expect([page.body.textContent?.trim().startsWith('Invoice #1001, 5% off'), page.querySelector('p')?.nextSibling?.nextSibling]).toEqual([true, null])
  expect(document.querySelectorAll('iframe#invHTML')).toHaveLength(1)
})
