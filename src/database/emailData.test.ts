/*
 * Runs the e-mail search as a command against rows in a memory database.
 */
import { expect, it } from 'vitest'
import { handleRequest } from '../framework/commands'
import { addRows } from '../testing/memoryDatabase'
import { useDevice } from '../testing/office'

it('offers e-mail addresses that can be one', async () => {
  await useDevice()
  await addRows('cAccount', [
    { cContactId: 1, name: 'Adler', email: '@home', contact: 'Anna Meier' }, { cContactId: 2, name: 'Bär', email: 'b@baer.example', contact: 'Eva' },
    { cContactId: 3, name: 'Café', email: 'c@cafe.example', contact: 'Clara' },
  ])
  expect(await handleRequest('searchContactseMails')).toEqual([
    { Id: 1, code: 'c@cafe.example', name: 'Clara - Café\nc@cafe.example' }, { Id: 2, code: 'b@baer.example', name: 'Bär\nb@baer.example' },
  ])
})
