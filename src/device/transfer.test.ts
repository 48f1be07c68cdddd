/*
 * Builds two upload requests and looks at their parts, without sending anything. The session is
 * filled in first, because uploadRequest reads the address and the login string from it when it is
 * called.
 */
import { expect, it } from 'vitest'
import { session } from '../database/state'
import { uploadRequest } from './transfer'

it('an uploaded file keeps its name, its account and its sender', async () => {
  session.webservice = 'https://office.example/'
  session.loginData = '&db=x&id=anna'
  const { address, form } = uploadRequest({ path: 'photos/rack & shelf.jpg', cAccountId: 12 }, new Blob(['x']))
  expect(address).toBe('https://office.example/Getdata.aspx?table=uploadFile&cAccountId=12&fileName=rack%20%26%20shelf.jpg&db=x&id=anna')
  const file = form.get('file') as File
  expect([file.name, file.type, await file.text(), form.get('value1'), form.get('value2')]).toEqual(['rack & shelf.jpg', 'image/jpeg', 'x', 'test', 'param'])
  // The extension counts in capitals, too: a PDF gets no image type, so the default of fileForm
  // applies.
  const contract = uploadRequest({ path: 'contract.PDF', cAccountId: 12, isTask: true }, new Blob(['x']))
  expect(contract.address).toContain('table=uploadTaskFile&')
  expect((contract.form.get('file') as File).type).toBe('application/octet-stream')
})
