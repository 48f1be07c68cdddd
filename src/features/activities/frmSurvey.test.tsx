/*
 * Drives the real survey screen in a browser as a user would, and checks both what appears and
 * which rows reach the database. Before each test an in-memory database is filled with a survey of
 * twelve questions, and the shell's cards are mounted with the dialogs beside them. The tests then
 * open the survey through the loaded ActivityDetail, tap and type, and leave it by the shell's
 * back action. Answers are read from the tables only after the goBack mock was called, because
 * leaving is what completes the save.
 */
import { PDFDocument } from '@cantoo/pdf-lib'
import { For } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import '../../commands'
import { activityType } from '../../database/activityCodes'
import { createDatabase } from '../../database/createDatabase'
import { saveFile } from '../../device/files'
import { database } from '../../framework/dataAccess'
import { setDevice, setEdition } from '../../framework/environment'
import { onProblem } from '../../framework/problems'
import { load, ZORRovo } from '../../framework/zorRovo'
import { loadLanguage } from '../../lang/lang'
import { buildShell } from '../../shell/navigation'
import { storeCheck } from '../../testing/activity'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { BusyOverlay, MessageBox, NoteView, OptionsView, showFailure, SignatureView } from '../../ui'
import '../../ui/styles/index.css'
import '../files/screens'
import { setOpened, type ActivityResult } from './openActivity'
import './screens'

const [STORE, VISIT, SURVEY] = [2000, 31, 2]
/**
 * Each code serves twice in the rows below: as the legend's own id and as its type. A question can
 * therefore name its kind directly as its cActivityLegendId.
 */
const [YES_NO, NUMBER, DECIMAL, TEXT, PHOTOS, COMMENT, SIGNATURE, OPTION, DOCUMENT, INFORMATION, OPTIONS, FILM] = [
  1, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13,
]

/** In the order in which they are asked. */
const questions: [kind: number, text: string, parentId?: number][] = [
  [INFORMATION, 'Greet the manager'],
  [YES_NO, 'Is the shelf filled?'],
  [NUMBER, 'How many facings?', 2],
  [DECIMAL, 'Temperature of the cooler'],
  [TEXT, 'Who is the manager?'],
  [OPTION, 'Where do we stand?'],
  [OPTIONS, 'Which advertising?'],
  [DOCUMENT, 'Cheese guide'],
  [FILM, 'How to build a display'],
  [PHOTOS, 'Photo of the shelf'],
  [COMMENT, 'What should we do better?'],
  [SIGNATURE, 'Signature of the manager'],
]

let dispose = (): void => {}
/**
 * Replaced before each test, so that a call count covers one survey only. It must be set before
 * open, which hands over the function that it finds here at that moment.
 */
let goBack = vi.fn()

/**
 * What a test passes in comes last, and so wins over the store and survey set here.
 */
const activity = (more?: Partial<ActivityResult>): ActivityResult =>
  storeCheck({ cAccountId: STORE, cActivityId: SURVEY, ...more })
/**
 * The promise can stay pending while the user still reads: the test of the note presses Done
 * before it awaits this.
 */
const open = async (more?: Partial<ActivityResult>, isReadOnly = false): Promise<void> => {
  await (
    await load('ActivityDetail')
  ).initActivityDetail({ activity: activity(more), cAccountStartEndTimeId: VISIT, isReadOnly }, goBack)
}

// The order matters: the database has to exist before its tables, and these before the rows. Shell
// and views come last, when language, device and data are ready for them.
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  onProblem(showFailure)
  setDevice('ios-phone')
  await page.viewport(390, 844)
  // Only the number has limits, 0 to 20. The empty texts of the others become NULL in the query of
  // the lines, which means no limit there.
  await addRows(
    'cActivityLegend',
    questions.map(([kind]) => ({
      cActivityLegendId: kind,
      cActivityLegendTypeId: kind,
      name: '',
      minValue: kind === NUMBER ? 0 : '',
      maxValue: kind === NUMBER ? 20 : '',
    })),
  )
  // The ids count through both lists: Eye level is 1, Floor 2, Poster 3 and Display 4. Later tests
  // refer to 1 and 3 by number, so a new option belongs at the end.
  await addRows(
    'cActivityLegendXref',
    [
      [OPTION, 'Eye level'],
      [OPTION, 'Floor'],
      [OPTIONS, 'Poster'],
      [OPTIONS, 'Display'],
    ].map(([cActivityLegendId, name], index) => ({
      cActivityLegendXrefId: index + 1,
      cActivityLegendId,
      name,
      active: 1,
    })),
  )
  // Ids follow the order of the list from 1, so the parentId 2 of the facings means the shelf
  // question. Inserting a question shifts the ids 3, 5, 6 and 7 that other rows and tests use. All
  // share item 90, after which the guide's file is named.
  await addRows(
    'cActivityDetail',
    questions.map(([cActivityLegendId, details, parentId = 0], index) => ({
      cActivityDetailId: index + 1,
      cActivityId: SURVEY,
      cActivityLegendId,
      cItemId: 90,
      lineNumber: index + 1,
      details,
      parentId,
      active: 1,
    })),
  )
  await addRows('cActivityResultDetailHistory', [
    {
      cAccountId: STORE,
      cActivityId: SURVEY,
      cActivityDetailId: 3,
      resultValueDisplayH1: '9',
      resultValueDisplayH2: '11',
    },
  ])
  goBack = vi.fn()
  const { ui, cards, goHome } = buildShell()
  goHome()
  const root = document.body.appendChild(
    Object.assign(document.createElement('main'), { style: 'display: flex; height: 100vh' }),
  )
  // Every card in the list stays mounted and is merely hidden while another is current. Dialogs
  // stand outside the cards, so that hiding a card doesn't hide them.
  dispose = render(
    () => (
      <>
        <For each={cards()}>
          {(card) => (
            <section class="card" style="flex: 1" hidden={ui.currentCard !== card}>
              {card.view()}
            </section>
          )}
        </For>
        <NoteView />
        <SignatureView />
        <OptionsView />
        <BusyOverlay />
        <MessageBox />
      </>
    ),
    root,
  )
})
afterEach(() => {
  // Unmounting comes before the body is emptied, so that the views clean up while their elements
  // still exist.
  dispose()
  // The next survey would ask about the one that is left here.
  setOpened({ isChanged: false })
  // The audit test changes the edition, which would otherwise carry over to the tests after it.
  setEdition(1)
  vi.restoreAllMocks()
  document.body.replaceChildren()
})

/**
 * Without the exact name "No" would also find "Note". The last match is taken because several
 * buttons may bear the same name.
 */
const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
const isAsked = (question: string) => expect.element(page.getByRole('heading', { name: question })).toBeVisible()
/**
 * One text for each stored row, in the order of the questions. A question without a row leaves no
 * gap, so positions equal question numbers only if all were stored.
 */
const answers = async () =>
  (
    await database.getData('SELECT resultValueDisplay FROM cActivityResultDetail ORDER BY cActivityDetailId')
  ).rows.flat()

it('leads through every kind of question, and stores the answers with the way back', async () => {
  const guide = await PDFDocument.create()
  guide.addPage()
  await saveFile('90.pdf', new Blob([await guide.save() as Uint8Array<ArrayBuffer>]))
  await open()
  await isAsked('Is the shelf filled?')
  await press('Yes')
  await isAsked('How many facings?')
  // 21 lies above the maximum of 20: the message appears, and the refused text stays in the field
  // to be corrected.
  await userEvent.keyboard('21{Enter}')
  await expect.element(page.getByText('enter a number between 0 and 20')).toBeVisible()
  await press('OK')
  await expect.element(page.getByRole('textbox')).toHaveValue('21')
  await page.getByRole('textbox').fill('12')
  // A finger that stays on the key answers one question.
  await userEvent.keyboard('{Enter>3/}')
  await isAsked('Temperature of the cooler')
  // A decimal comma is accepted, and the answer is kept with a point, as 13.55.
  await userEvent.keyboard('13,55{Enter}')
  await isAsked('Who is the manager?')
  await userEvent.keyboard('Anna')
  await press('Done')
  // A single option leads on as soon as it is tapped. Where several may be chosen, Done ends the
  // choice.
  await page.getByRole('option', { name: 'Eye level' }).click()
  await page.getByRole('option', { name: 'Poster' }).click()
  await page.getByRole('option', { name: 'Display' }).click()
  await press('Done')
  await expect.element(page.getByText('Open Document Cheese guide?')).toBeVisible()
  await press('Yes')
  // The next question waits until it was read.
  await expect.element(page.getByRole('heading', { name: 'Cheese guide' })).toBeVisible()
  expect(document.querySelector('.messageBox')).toBeNull()
  await press('Done')
  await expect.element(page.getByText('Open Document How to build a display?')).toBeVisible()
  // Declining the film leads on as well, and its row still gets the check mark expected below.
  await press('No')
  await expect.poll(() => ZORRovo.Main!.ui.currentCard?.id).toBe('Camera')
  ZORRovo.Main!.ui.onUiBack()
  await expect.poll(() => ZORRovo.Main!.ui.currentCard?.id).toBe('ActivityDetailSurvey')
  // Also without a photo.
  await isAsked('What should we do better?')
  await userEvent.keyboard('More cheese')
  await press('Done')
  await expect.element(page.getByRole('img', { name: 'Signature' })).toBeVisible()
  await page.getByRole('img', { name: 'Signature' }).click()
  await press('Done')
  // What has no room beside its question stands below it, once.
  const below = [...document.querySelectorAll('.wholeAnswer')].map(({ textContent }) => textContent)
  // 13.55 has five characters and so goes below, while Anna with four still fits beside its
  // question.
  expect(below).toEqual(['13.55', 'Eye level', 'Poster,Display', 'More cheese'])
  ZORRovo.Main!.ui.onUiBack()
  await expect.poll(() => goBack).toHaveBeenCalledOnce()
  // The ninth text belongs to the declined film, and -1 to the photo question that was left
  // without a photo.
  expect(await answers()).toEqual([
    '',
    'Yes',
    '12',
    '13.55',
    'Anna',
    'Eye level',
    'Poster,Display',
    '√',
    '√',
    '-1',
    'More cheese',
    '√',
  ])
})

it('a question that is asked again marks the answer that was given', async () => {
  await open()
  await isAsked('Is the shelf filled?')
  // No skips the facings, which depend on this question, and goes straight to the temperature.
  await press('No')
  await isAsked('Temperature of the cooler')
  await page.getByRole('dialog').getByRole('button', { name: 'Back' }).click()
  await isAsked('Is the shelf filled?')
  await expect.element(page.getByRole('button', { name: 'No', exact: true, pressed: true })).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Yes', exact: true, pressed: false })).toBeVisible()
})

it('shows what was answered, and takes no taps, once the visit is over', async () => {
  setDevice('ios-tablet')
  await page.viewport(1024, 768)
  await open({}, true)
  await page.getByText('Is the shelf filled?').click()
  expect(document.querySelector('dialog[open]')).toBeNull()
})

it('an earlier answer is taken up again, with an option that was missing', async () => {
  // Only history rows of result 50 become lines when it is taken up again, so two of the twelve
  // questions appear. For question 6 the value 1 is the id of Eye level, and is shown in words.
  await addRows('cActivityResultDetailHistory', [
    { cAccountId: STORE, cActivityId: SURVEY, cActivityDetailId: 5, cActivityResultIdH1: 50, miscValue2H1: 'Berta' },
    { cAccountId: STORE, cActivityId: SURVEY, cActivityDetailId: 6, cActivityResultIdH1: 50, resultValueH1: 1 },
  ])
  await open({ cActivityTypeId: activityType.adHoc, cActivityResultId: -50, miscId: 50 })
  await expect.element(page.getByText('Eye level')).toBeVisible()
  await page.getByText('Where do we stand?').click()
  await press('New')
  await page.getByRole('textbox').fill('Window')
  await press('OK')
  await page.getByRole('option', { name: 'Window' }).click()
  // Unlike in the first test, leaving asks something first. Yes stores the survey, with Window in
  // place of Eye level.
  ZORRovo.Main!.ui.onUiBack()
  await press('Yes')
  await expect.poll(() => goBack).toHaveBeenCalledOnce()
  expect(await answers()).toEqual(['Berta', 'Window'])
})

it('a note is recorded once it was read', async () => {
  // Not awaited here, since Done has to be pressed while the call is still pending.
  const read = open({ cActivityTypeId: activityType.note })
  await expect.element(page.getByText('Greet the manager')).toBeVisible()
  expect(goBack).not.toHaveBeenCalled()
  await press('Done')
  await read
  expect((await database.getData('SELECT cActivityStatusId FROM cActivityResult')).rows).toEqual([[3]])
  expect(goBack).toHaveBeenCalledOnce()
})

it('so is a survey that only tells something', async () => {
  // Lines are built from active questions only, so just the information remains and there is
  // nothing to answer.
  await database.setData('UPDATE cActivityDetail SET active = 0 WHERE cActivityDetailId > 1')
  await open()
  await expect.element(page.getByText('Greet the manager')).toBeVisible()
  ZORRovo.Main!.ui.onUiBack()
  await expect.poll(() => goBack).toHaveBeenCalledOnce()
  expect((await database.getData('SELECT cActivityStatusId FROM cActivityResult')).rows).toEqual([[3]])
})

it("an auditor's choice raises the audit's usual question", async () => {
  setEdition(3)
  const options = 7
  // Two audits are linked to one question on purpose: the query takes the one with the lowest id,
  // so the list must still have twelve rows. The value 3 is the id of Poster, the option chosen
  // below.
  await addRows(
    'cActivityDetailAuditXref',
    [1, 2].map((id) => ({
      cActivityDetailAuditXrefId: id,
      cActivityDetailId: options,
      cAuditId: 4,
      auditResultValue: '3',
      cOperatorId: 9,
      active: 1,
    })),
  )
  await addRows(
    'cAuditQuestion',
    [
      ['Faded?', 0],
      ['Torn?', 1],
    ].map(([name, isDefault], index) => ({ cAuditQuestionId: index + 1, cAuditId: 4, name, isDefault, active: 1 })),
  )
  await open({ cActivityResultId: 0, cActivityStatusId: 100 })
  expect(document.querySelectorAll('#activityDetailSurvey .listRow')).toHaveLength(questions.length)
  await press('Audit')
  await expect.element(page.getByRole('heading', { name: '(Audit: Faded?) Which advertising?' })).toBeVisible()
  await page.getByRole('option', { name: 'Poster' }).click()
  await press('Done')
  // The name of the button proves that the audit was marked. Cancelling the second round must keep
  // what the first one chose.
  await press('Audit √')
  await press('Cancel')
  ZORRovo.Main!.ui.onUiBack()
  await expect.poll(() => goBack).toHaveBeenCalledOnce()
  // 2 is the id of "Torn?", the question marked as default, although the heading named "Faded?".
  expect(
    (await database.getData('SELECT auditValue FROM cActivityResultDetail WHERE cActivityDetailId = 7')).rows,
  ).toEqual([['2']])
  expect((await database.getData('SELECT cActivityStatusId, SyncFlag FROM cActivityResult')).rows).toEqual([[100, 0]])
  // Once the visit has ended nothing would be stored.
  await open({ cActivityResultId: 0, cActivityStatusId: 100 }, true)
  await expect.element(page.getByRole('button', { name: 'Audit' })).toBeDisabled()
})
