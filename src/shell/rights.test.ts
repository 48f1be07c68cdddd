/*
 * Goes through load and openDocument to see that customers are refused screens and new documents
 * once shell.isPLOV is set. The bare import of './rights' has to stay: running it registers the
 * guard for load.
 */
import { afterEach, expect, it } from 'vitest'
import { buildOnFirstUse, load, ZORRovo } from '../framework/zorRovo'
import { openDocument } from '../features/orders/saving/opening'
import { order } from '../features/orders/document/document'
import { addRows } from '../testing/memoryDatabase'
import { openCompany } from '../testing/company'
import { fakeCard } from '../testing/shell'
import './rights'
import { shell } from './state'

afterEach(() => { shell.isPLOV = false })

it.each(['Map', 'RouteMgr', 'CustomerDetail'] as const)('%s opens for the staff, and not for the customer who logs in after them', async (name) => {
  delete ZORRovo[name]
  buildOnFirstUse({ [name]: async () => fakeCard(name) })
  // Loaded once for the staff first, so the refusal must also hold for a screen that was already
  // handed out.
  await load(name)
  shell.isPLOV = true
  await expect(load(name)).rejects.toThrow('login_msg_1')
})

it('customers begin orders of their own, read what else was written for them, and keep the open one whatever they ask for', async () => {
  await openCompany()
  await addRows('OrderReq', [{ OrderReqId: 5, OrderTypeId: 2, cAccountId: 2000, void: 0 }])
  shell.isPLOV = true
  await openDocument({ OrderTypeId: 1, cAccountId: 2000 })
  for (const OrderTypeId of [2, 3, 4, 6, 9]) await expect(openDocument({ OrderTypeId, cAccountId: 2000 })).rejects.toThrow('login_msg_1')
  // None of the five refused calls may have replaced the open order.
  expect(order.orderReq).toMatchObject({ OrderTypeId: 1, cAccountId: 2000 })
  // Type 2 was refused as a new document above; number 5 exists already, so it opens.
  await openDocument({ OrderReqId: 5 })
  expect(order.orderReq.OrderTypeId).toBe(2)
})
