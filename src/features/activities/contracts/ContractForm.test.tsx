/*
 * Drives the contract form in a browser: a form is generated from seeded fields and a blank PDF,
 * filled and signed by pressing what is on the page, and stored. The setup gives each test a new
 * database, a new model and the rendered form, together with the signature pad and the message box
 * that it calls up. Entries are checked in the shared opened store, the stored contract in cFile
 * and in the files of the device. Several tests spoil or extend the seeded material first and then
 * generate the form.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page } from 'vitest/browser'
import '../../../commands'
import { activityType } from '../../../database/activityCodes'
import { createDatabase } from '../../../database/createDatabase'
import { readFile, remove, saveFile } from '../../../device/files'
import { storedPath } from '../../../device/storedFiles'
import { database } from '../../../framework/dataAccess'
import { onProblem } from '../../../framework/problems'
import { loadLanguage } from '../../../lang/lang'
import { openSurvey, storeCheck } from '../../../testing/activity'
import { addRows, useMemoryDatabase } from '../../../testing/memoryDatabase'
import { BusyOverlay, MessageBox, showFailure, SignatureView } from '../../../ui'
import '../../../ui/styles/index.css'
import type { Question } from '../lines'
import { opened, setOpened } from '../openActivity'
import { ContractForm } from './ContractForm'
import { createContract, type ContractModel } from './contractModel'

/**
 * FORM is the id of the item on the survey line and also names the file of the blank form, 90.pdf.
 */
const [STORE, VISIT, CONTRACT, FORM, DOCUMENT] = [2000, 31, 7, 90, 10]
const [EMPTY, SIGNATURE, CONFIRMATION, BUTTON] = [4, 6, 7, 8]
const form = { cActivityDetailId: 1, cActivityLegendTypeId: DOCUMENT, cActivityResultDetailId: -1, lineNumber: 1 }

/**
 * Does nothing until the form is rendered, so the clean-up can run even after a setup that failed
 * halfway.
 */
let dispose = (): void => {}
let leave = vi.fn()
let contract: ContractModel

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  // Failures have to end up in the message box rendered below, since the tests look for their
  // words on the page.
  onProblem(showFailure)
  await page.viewport(390, 844)
  await addRows('cAccount', [{ cContactId: 1, cAccountId: STORE, cContactTypeId: 1, name: 'Kiosk', active: 1 }])
  await addRows('cContract', [{ cContractId: CONTRACT, parentId: 0, active: 1 }])
  await addRows('cContractNumber', [{ cContractNumberId: 1, cContractId: CONTRACT, number: '7001', active: 1 }])
  await addRows('cContractField', [
    { cContractFieldId: 1, cContractFieldTypeId: EMPTY, name: 'Remarks', active: 1 },
    { cContractFieldId: 2, cContractFieldTypeId: SIGNATURE, name: 'Customer', required: 1, active: 1 },
  ])
  // Both fields stand on page 1. Remarks may stay empty; the signature of the customer is
  // required, and the tests lean on this difference.
  const place = { cContractId: CONTRACT, pageNumber: 1, posx: 50, width: 300, fontSize: 12, active: 1 }
  await addRows('cContractData', [
    { ...place, cContractDataId: 1, cContractFieldId: 1, posy: 100, height: 20 },
    { ...place, cContractDataId: 2, cContractFieldId: 2, posy: 200, height: 80 },
  ])
  // The form has exactly one page. A field that is moved to page 2 therefore has no place on it.
  const blank = await PDFDocument.create()
  blank.addPage()
  await saveFile(storedPath('document', `${FORM}.pdf`), new Blob([(await blank.save()) as BlobPart]))
  openSurvey(VISIT, storeCheck({ cAccountId: STORE, cActivityTypeId: activityType.contract }), [
    { ...form, cItemId: FORM, details: 'Cooler', resultValue: 1 } as Question,
  ])
  // Comes after openSurvey, as it adds the contract to the activity that was opened there.
  setOpened('activity', { intVal: CONTRACT, intVal2: 0 })
  leave = vi.fn()
  contract = createContract({ askOpen: vi.fn(), leave })
  dispose = render(
    () => (
      <>
        <ContractForm model={contract} />
        <SignatureView />
        <BusyOverlay />
        <MessageBox />
      </>
    ),
    document.body,
  )
})
// Solid's tree is disposed of before the body is emptied, so that nothing of one test reacts
// during the next.
afterEach(() => {
  dispose()
  document.body.replaceChildren()
})

/**
 * The same name can be on the page more than once, and then the last one in the document is
 * pressed. The exact match keeps longer names out.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
/**
 * The names of the stored files; an empty list means that no contract was kept.
 */
const stored = async () => (await database.getData('SELECT nameFile FROM cFile')).rows.flat().map(String)

it('a save that is refused keeps what was signed, and the next one stores it', async () => {
  await contract.generateContract()
  await press('Remarks')
  // A western font has none of these letters.
  await page.getByRole('textbox').fill('Ключ у соседа')
  await press('OK')
  // The required signature is still missing, so this first 'Save' leads to the signature pad. A
  // click on the pad leaves a mark, and 'Done' hands it over.
  await press('Save')
  await page.getByRole('img', { name: 'Signature' }).click()
  await press('Done')

  // Makes each insert into cFile fail, as if there were no room left.
  await database.setData("CREATE TRIGGER full BEFORE INSERT ON cFile BEGIN SELECT RAISE(ABORT, 'full'); END")
  await press('Save')
  await expect.element(page.getByText('Nothing was changed')).toBeVisible()
  await press('OK')
  // Neither a file is recorded nor the screen left after the refusal.
  expect([await stored(), leave.mock.calls]).toEqual([[], []])

  await database.setData('DROP TRIGGER full')
  // 'Save' alone is enough now: the text and the signature have survived the refusal and are not
  // asked for again.
  await press('Save')
  await expect.poll(() => leave).toHaveBeenCalledOnce()
  // Exactly one file, although 'Save' was pressed three times.
  const [name, ...others] = await stored()
  expect(others).toEqual([])
  expect((await (await readFile(storedPath('document', name)))!.text()).slice(0, 5)).toBe('%PDF-')
  expect([contract.form(), opened.signing]).toEqual([undefined, undefined])
})

it('a text goes along with what was signed while it is written, and back with "Cancel"', async () => {
  await contract.generateContract()
  await press('Remarks')
  await page.getByRole('textbox').fill('Key next door')
  const entered = () => Object.values(opened.signing!.entries)
  // The text reaches the store while the box is still open, but with some delay, hence the
  // polling.
  await expect.poll(entered, { timeout: 3000 }).toEqual(['Key next door'])
  // A second model knows only what the shared store holds. That it finds title and text after
  // resume shows that the entries do not live in the first model.
  const nextPage = createContract({ askOpen: vi.fn(), leave })
  await nextPage.resume()
  expect([nextPage.form()?.title, ...entered()]).toEqual(['Cooler', 'Key next door'])
  await press('Cancel')
  // The text that went along is replaced by the entry from before the writing, which was empty.
  await expect.poll(entered).toEqual([''])
  // Stored, it would hold its visit open.
  expect(opened.isChanged).toBe(false)
})

const formPath = storedPath('document', `${FORM}.pdf`)
/**
 * Ends before the id, which each test adds: 1 moves the remarks to the missing page, 2 the
 * signature.
 */
const SHORT = 'UPDATE cContractData SET pageNumber = 2 WHERE cContractDataId ='

// Each row names what is spoilt, how, and the words that the user gets to read.
it.each<[string, () => Promise<unknown>, string]>([
  ['without a number of the company', () => database.setData('DELETE FROM cContractNumber'), 'Run-out of contract #s'],
  ['without its form', () => remove(formPath), 'Missing File!'],
  ['of half a form', () => saveFile(formPath, new Blob(['%PDF-1.7'])), 'Found 1 damaged files.'],
  ['of a form without the page that is signed', () => database.setData(`${SHORT} 2`), 'Found 1 damaged files.'],
])('no contract %s', async (_, spoil, words) => {
  await spoil()
  // Not awaited, because the call may still be waiting for an answer to its message while the test
  // looks for it.
  void contract.generateContract()
  await expect.element(page.getByText(words)).toBeVisible()
  expect(contract.form()).toBeUndefined()
})

it('what has no place on an older form is left out', async () => {
  await database.setData(`${SHORT} 1`)
  await contract.generateContract()
  // The remarks lose their place and are dropped, while a signature without its page stops the
  // contract altogether, as the table above shows.
  expect(opened.signing!.fields.map(({ name }) => name)).toEqual(['Customer'])
})

it('a button covers no more than its place, and a finger may miss a small box, or tap it twice', async () => {
  await addRows('cContractField', [
    { cContractFieldId: 3, cContractFieldTypeId: BUTTON, name: 'Signature', source1: 'Sign below', active: 1 },
    { cContractFieldId: 4, cContractFieldTypeId: CONFIRMATION, name: 'Conditions', source1: 'Read', active: 1 },
  ])
  const place = { cContractId: CONTRACT, pageNumber: 1, posx: 50, width: 100, height: 16, active: 1 }
  await addRows('cContractData', [
    { ...place, cContractDataId: 3, cContractFieldId: 3, posy: 300, misc1Id: 2 },
    { ...place, cContractDataId: 4, cContractFieldId: 4, posy: 400 },
  ])
  await contract.generateContract()
  const button = page.getByRole('button', { name: 'Signature', exact: true })
  await expect.element(button).toBeVisible()
  // The place is 16 units high. A button with a minimum height of its own would reach beyond it
  // and fail here.
  expect(button.element().getBoundingClientRect().height).toBeLessThan(16)
  const box = page.getByRole('button', { name: 'Conditions: Read' }).element()
  const { x, y } = box.getBoundingClientRect()
  // A point 6 pixels above the visible box still belongs to it, so the area that takes the tap is
  // larger than the box.
  expect(document.elementFromPoint(x + 2, y - 6)).toBe(box)
  await page.getByRole('button', { name: 'Conditions: Read' }).dblClick()
  // The second tap of the pair is ignored; otherwise it would take the cross away again.
  expect(box.ariaPressed).toBe('true')
  // The box has not moved, so the double tap has not enlarged the page either.
  expect(box.getBoundingClientRect().x).toBe(x)
})

it('nobody answers a survey in vain: what is missing is told before its questions', async () => {
  // A second line of another type turns the contract into one with questions to answer as well.
  setOpened('lines', [...opened.lines, { ...opened.lines[0], cActivityLegendTypeId: 5, lineNumber: 2 } as Question])
  const told = page.getByText('Run-out of contract #s')
  await contract.checkMaterial()
  // As long as number and form are there, the check says nothing.
  expect(told.query()).toBeNull()
  await database.setData('DELETE FROM cContractNumber')
  // Both ways report the missing number. The message is closed after each, so that the second one
  // is not mistaken for the first.
  for (const look of [contract.checkMaterial, contract.generateContract]) {
    void look()
    await expect.element(told).toBeVisible()
    await press('OK')
  }
})
