/*
 * Sends one order with a card number through the queue to an office played by a callback, then
 * looks at both the posted text and the row that stays.
 */
import { expect, it, vi } from 'vitest'
import { keepCard } from '../../device/cardText'
import { database } from '../../framework/dataAccess'
import { addRows } from '../../testing/memoryDatabase'
import { useDevice, useOffice } from '../../testing/office'
import { StartSync } from '../syncQueue'
import { queueUploads } from './index'

const key = crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt'])
// vi.mock is moved above the imports, so key is read only when secretKey is called; read earlier,
// it wouldn't be set yet.
vi.mock('../../device/secretKey', () => ({ secretKey: () => key }))

it('a card reaches the office whole, and only its last digits stay here', async () => {
  await useDevice('2024-05-01T08:00:00+02:00', 1)
  const card = '4111-1111-1111-1234 12/27 123'
  await addRows('OrderReq', [{ OrderReqId: 7, OrderTypeId: 1, cAccountId: 5, refNumber: await keepCard(card), SyncFlag: 100 }])
  await addRows('ItemXref', [{ OrderReqId: 7, qty: 1 }])
  const sent: string[] = []
  useOffice(async (_, _url, body) => {
    sent.push(String(body))
    return JSON.stringify({ ResultSet: { Result: [{ Id: 7, oId: 70 }] } })
  })
  await queueUploads()
  await StartSync()
  // The row holds what keepCard made of the card, yet the office gets the full text.
  expect(sent[0]).toContain(`<refNumber>${card}</refNumber>`)
  expect((await database.getData('SELECT OrderId, refNumber FROM OrderReq')).rows).toEqual([[70, 'XXXX-XXXX-XXXX-1234']])
})
