/*
 * Checks that a payment card is masked for show, encrypted for keeping and given back whole only
 * with the key that encrypted it. Web Crypto does the real work.
 */
import { expect, it, vi } from 'vitest'
import { keepCard, maskCard, maskedCard, readCard } from './cardText'

const newKey = () => crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
let key = newKey()
vi.mock('./secretKey', () => ({ secretKey: () => key }))

it.each([['4111-1111-1111-1234 12/27 123', 'XXXX-XXXX-XXXX-1234'], ['3711-111111-11234 12/27 1234', 'XXXX-XXXXXX-X1234']])(
  'shows of %s only %s', (card, shown) => expect(maskCard(card)).toBe(shown))

it('keeps a card unreadable, for the office alone', async () => {
  const kept = await keepCard('4111-1111-1111-1234 12/27 123')
  expect(kept).not.toMatch(/4111|12\/27/)
  expect(maskedCard(kept)).toBe('XXXX-XXXX-XXXX-1234')
  expect(await readCard(kept)).toBe('4111-1111-1111-1234 12/27 123')
  expect(await keepCard(kept)).toBe(kept)
  expect(await keepCard(maskedCard(kept))).toBe(maskedCard(kept))
  // The mocked getter reads this variable at each call. AES-GCM refuses what another key has
  // encrypted, and readCard falls back to the masked part.
  key = newKey()
  expect(await readCard(kept), 'on another device').toBe('XXXX-XXXX-XXXX-1234')
})
