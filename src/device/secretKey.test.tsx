import { expect, it } from 'vitest'
import { keepCard, readCard } from './cardText'

it('finds its key again, and gives it to nobody', async () => {
  const kept = await keepCard('4111-1111-1111-1234 12/27 123')
  const { secretKey } = await import('./secretKey')
  expect(await readCard(kept)).toBe('4111-1111-1111-1234 12/27 123')
  await expect(crypto.subtle.exportKey('raw', await secretKey())).rejects.toThrow()
})
