/*
 * Keeps two cards at once and reads both back, which needs one common key.
 */
import { expect, it } from 'vitest'
import { keepCard, readCard } from './cardText'

it('finds its key again, also when two ask for the first one, and gives it to nobody', async () => {
  const cards = ['4111-1111-1111-1234 12/27 123', '4222-2222-2222-5678 01/28 456']
  const kept = await Promise.all(cards.map(keepCard))
  const { secretKey } = await import('./secretKey')
  expect(await Promise.all(kept.map(readCard))).toEqual(cards)
  // The key was generated as not extractable, so exporting it rejects.
  await expect(crypto.subtle.exportKey('raw', await secretKey())).rejects.toThrow()
})
