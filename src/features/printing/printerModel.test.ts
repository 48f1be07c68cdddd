/*
 * Checks how choosing a printer's type, model and address changes both the stored settings and the
 * fields on screen. Each test starts with a fresh model over emptied settings, acts as a user
 * would, and compares the three stored values, the model's state and the messages the user got.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { GetSetting } from '../../database/settings'
import { setDevice } from '../../framework/environment'
import { forgetSettings, openCompany, set } from '../../testing/company'
import { user } from '../../testing/user'
import { createPrinterSettings, type PrinterSettings } from './printerModel'

let model: PrinterSettings
beforeEach(async () => {
  await openCompany()
  await set({ PrinterType: '', PinterName: '', PinterIpAddress: '' })
  user.says = 'no'
  model = createPrinterSettings()
  model.activate()
})
afterEach(async () => {
  setDevice('desktop')
  await forgetSettings()
})

/**
 * In this order in every comparison: type, name, address.
 */
const stored = (): string[] => ['PrinterType', 'PinterName', 'PinterIpAddress'].map(GetSetting)

it('AirPrint needs nothing more; another type empties the fields, not what is stored', async () => {
  await model.chooseType('3')
  expect([stored(), model.hasFixedAddress(), user.read]).toEqual([['3', 'AirPrint', 'AirPrint'], true, []])
  await model.chooseType('0')
  // Nothing was entered since the type emptied the field, so the empty text is not stored over
  // AirPrint.
  await model.keepAddress()
  expect([model.printer.address, stored()]).toEqual(['', ['0', 'AirPrint', 'AirPrint']])
  // Whoever comes back later finds the old address, and can change it.
  model.activate()
  expect([model.printer.address, model.hasFixedAddress()]).toEqual(['AirPrint', false])
  // The address left by AirPrint does not belong to a printer of type 0, so choosing a model
  // clears it.
  await model.chooseModel('MZ320')
  expect(stored()).toEqual(['0', 'MZ320', ''])
})

it('whoever chooses no type has no printer any more', async () => {
  await model.chooseType('3')
  await model.chooseType('')
  expect([stored(), model.printer.address]).toEqual([['', '', ''], ''])
})

it('the text printer counts as one without an address', async () => {
  await model.chooseModel('i450')
  expect(stored()).toEqual(['', 'i450', '0450'])
  expect(user.read).toEqual(['gen_msg_93'])
  await model.chooseModel('MZ320')
  expect([stored(), model.hasFixedAddress()]).toEqual([['', 'MZ320', ''], false])
})

it('an address is kept once it is whole', async () => {
  await model.chooseType('0')
  model.enterAddress('10.0.')
  model.enterAddress('10,0,0,7 ')
  expect(GetSetting('PinterIpAddress')).toBe('')
  await model.keepAddress()
  // The first call has used up the entry, so the second neither stores nor asks again.
  await model.keepAddress()
  expect([GetSetting('PinterIpAddress'), user.read]).toEqual(['10.0.0.7', ['gen_msg_93']])
})

it('on Android a Zebra can be searched, which finds none without a container', async () => {
  await model.chooseModel('MZ320')
  expect(model.searches()).toBe(false)
  setDevice('android-phone')
  expect(model.searches()).toBe(true)
  await model.search()
  expect([user.read, GetSetting('PinterIpAddress')]).toEqual([['No printers found'], ''])
})
