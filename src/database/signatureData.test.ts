/*
 * Follows the signature of one document through `storeSignature`: none at first, then stored,
 * replaced, left alone and removed, with `getImageByPkId` reading the state in between.
 */
import { expect, it } from 'vitest'
import { handleRequest } from '../framework/commands'
import { DBScript } from '../framework/dataAccess'
import { useDevice } from '../testing/office'
import { signatureOf } from './accountCodes'
import { storeSignature } from './signatureData'

it('a signature takes the place of an earlier one, until it is taken back', async () => {
  await useDevice()
  const of: [number, number] = [7, signatureOf.document]
  const store = (drawing?: string) =>
    new DBScript().addStatements(storeSignature(signatureOf.document, 7, drawing)).executeSetDataScript()
  await store()
  expect(await handleRequest('getImageByPkId', of)).toBeUndefined()
  await store('data:first')
  const { cImageId } = (await handleRequest('getImageByPkId', of))!
  await store('data:second')
  // Without a drawing, what is stored stays; the empty text further down takes it away.
  await store()
  expect(await handleRequest('getImageByPkId', of)).toMatchObject({ cImageId, image: 'data:second' })
  // The same number under another kind finds nothing: both together identify a signature.
  expect(await handleRequest('getImageByPkId', [7, signatureOf.result])).toBeUndefined()
  await store('')
  expect(await handleRequest('getImageByPkId', of)).toBeUndefined()
})
