/*
 * Checks what the mail field and the choice of a distributor or warehouse do to the open document.
 * The tests call the model directly, without a screen, and compare the text the user sees with
 * what reaches the shared order and lines stores.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { emptyOrder, order, setOrder } from './document/document'
import { loadLines, openDocument } from './saving/opening'
import type { Line } from '../documents/types'
import { setQuantity } from './lines/lineChanges'
import { lines } from './document/lines'
import { chooseNamed, createMail } from './miscModel'
import { forgetSettings, openCompany, rows, set } from '../../testing/company'

beforeEach(openCompany)
afterEach(forgetSettings)

it('puts only what can be an address on the document', async () => {
  await rows("UPDATE cAccount SET email = 'anna@berg.example' WHERE cAccountId = 2000")
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  const { mail, choose, enter, leave, isWrong } = createMail()
  choose(true)
  expect([mail.text, order.orderReq.email, isWrong()]).toEqual(['anna@berg.example', 'anna@berg.example', false])
  enter('anna@berg.example; ben@berg')
  // One address that fails empties the whole field of the document, but nothing is reported until
  // the user leaves the field.
  expect([order.orderReq.email, isWrong()]).toEqual(['', false])
  leave()
  expect([mail.text, isWrong()]).toEqual(['anna@berg.example; ben@berg', true])
  enter('anna@berg.example; ben@berg.example')
  expect(order.orderReq.email).toBe('anna@berg.example;ben@berg.example')
})

it('keeps the goods of the chosen distributor on a suggestion, which is then signed anew', async () => {
  await set({ cAccountId: '1442' })
  setOrder(emptyOrder(7))
  const line = (cItemXrefId: number, misc: string): Line => ({ cItemXrefId, misc, qty: 1 }) as Line
  lines.load([line(-1, 'North'), line(-2, 'South')])
  setOrder('orderReq', { sign: 'data:signature' })
  const choices = [{ Id: 0, name: ' - NA - ' }, { Id: 5, name: 'North' }]
  chooseNamed(0, choices)
  // Id 0 is no distributor, so the lines are not filtered and the signature stays.
  expect([lines.count, order.orderReq.sign]).toEqual([2, 'data:signature'])
  chooseNamed(5, choices)
  expect([lines.records.map(({ misc }) => misc), order.orderReq.sign]).toEqual([['North'], ''])
})

it('proposes for a count nothing that another warehouse has', async () => {
  await openDocument({ OrderTypeId: 13 })
  await loadLines({ from: 'stock' })
  // Entering a quantity turns this proposal into a counted line. It is the only one to survive the
  // change of warehouse, and its misc is emptied.
  await setQuantity(-1, 100)
  chooseNamed(3, [])
  expect(lines.records).toMatchObject([{ cItemXrefId: -1, qty: 100, misc: '' }])
})
