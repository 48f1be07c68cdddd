import { afterEach, beforeEach, expect, it } from 'vitest'
import { createDatabase } from '../../database/createDatabase'
import { SaveSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { setEdition } from '../../framework/environment'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import './customFieldData'

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
})
afterEach(async () => {
  setEdition(1)
  await SaveSetting('ShowStatusFilter', '')
  await SaveSetting('cItemMisc2', '')
})

it('offers sales reps and statuses among the custom fields of customers', async () => {
  setEdition(3)
  await SaveSetting('ShowStatusFilter', 'true')
  await addRows('cAccount', [{ cContactId: 70, cContactTypeId: 3, contact: 'Rita' }, { cContactId: 1, accountRepId: 70 }])
  await addRows('cStatus', [{ cStatusId: 3, name: 'Key account' }])
  await addRows('cCustomField', [['Dock', 1], ['', 1], ['Old', 0]].map(([name, active], index) =>
    ({ cCustomFieldId: index, cTableId: 1, name, active })))
  await addRows('cCustomFieldOption', [{ cCustomFieldOptionId: 7, cTableId: 1, name: 'Cooling', active: 1 }])
  await addRows('cCustomFieldOptionValue', [{ cCustomFieldOptionValueId: 8, cCustomFieldOptionId: 7, value: 'Yes', active: 1 }])
  expect(await handleRequest('getCustomFieldFilters', { cTableId: 1 })).toEqual({
    fields: [{ Id: 0, name: 'Dock' }],
    options: [{ Id: -2, name: 'Status' }, { Id: -1, name: 'Sales Rep' }, { Id: 7, name: 'Cooling' }],
    values: [
      { Id: -1_999_997, miscId: -2, name: 'Key account' }, { Id: -999_930, miscId: -1, name: 'Rita' }, { Id: 8, miscId: 7, name: 'Yes' },
    ],
  })
})

it('offers an item list once it has a label, and ratings always', async () => {
  await SaveSetting('cItemMisc2', "Chef's choice")
  const { options } = await handleRequest('getCustomFieldFilters', { cTableId: 3 })
  expect(options).toEqual([{ Id: -4, name: 'Rating' }, { Id: -2, name: "Chef's choice" }])
})
