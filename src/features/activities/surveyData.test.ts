/*
 * Runs the survey commands against an in-memory database, so that their SQL and the shaping of its
 * rows are tested together. Importing surveyData for its effect registers its commands, which
 * `handleRequest` then finds by name. Every test starts from the same survey, with one earlier
 * result for each of two stores in a chain, and adds the rows that its case needs.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { activityType } from '../../database/activityCodes'
import { createDatabase } from '../../database/createDatabase'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import './adHocData'
import { kindOf } from './answerKinds'
import './surveyData'

const [STORE, SISTER, CHAIN] = [2000, 2001, 1900]
const SURVEY = 7

/**
 * A history row of an earlier result. It counts as unanswered with -1 unless `answer`, which is
 * spread last, says otherwise.
 */
const earlier = (cActivityResultIdH1: number, cAccountId: number, cActivityDetailId: number, answer: object) => ({
  cAccountId,
  cActivityId: SURVEY,
  cActivityDetailId,
  cActivityResultIdH1,
  resultValueH1: -1,
  ...answer,
})

// The order matters: the tables have to exist in the new database before rows can be added.
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows(
    'cAccount',
    [STORE, SISTER].map((cAccountId) => ({ cAccountId, cContactId: cAccountId, parentId: CHAIN })),
  )
  await addRows(
    'cActivityLegend',
    [5, 9, 11].map((id) => ({
      cActivityLegendId: id,
      cActivityLegendTypeId: id,
      name: `Legend ${id}`,
      minValue: '',
      active: 1,
    })),
  )
  await addRows('cActivityLegendXref', [
    { cActivityLegendXrefId: 3, cActivityLegendId: 9, name: 'Eye level', active: 1 },
  ])
  await addRows(
    'cActivityDetail',
    [
      { cActivityDetailId: 71, lineNumber: 1, details: 'Which competitor?', cActivityLegendId: 5 },
      { cActivityDetailId: 72, lineNumber: 2, details: 'Where?', cActivityLegendId: 9, parentId: 71 },
      { cActivityDetailId: 73, lineNumber: 3, details: 'Thank you', cActivityLegendId: 11 },
      { cActivityDetailId: 74, lineNumber: 4, details: 'Given up', cActivityLegendId: 5, active: 0 },
    ].map((row) => ({ cActivityId: SURVEY, cItemId: 0, parentId: 0, active: 1, ...row })),
  )
  // Place answers are option numbers as text: '3' is the option "Eye level", and '-1' stands for
  // no choice.
  await addRows('cActivityResultDetailHistory', [
    earlier(50, STORE, 71, { miscValue2H1: 'Alpine', resultValueDisplayH2: 'Nobody' }),
    earlier(50, STORE, 72, { resultValueH1: 3, resultValueDisplayH1: '3' }),
    earlier(60, SISTER, 71, { miscValue2H1: 'Zenith' }),
    earlier(60, SISTER, 72, { resultValueDisplayH1: '-1' }),
  ])
})

/**
 * The sign of the result number chooses the source: 0 gives the planned lines, 1 the stored ones
 * of result 1, and -50 the answers of the earlier result 50.
 */
const lines = (cActivityResultId: number, cAccountId = STORE) =>
  handleRequest('getActivityResultDetailById', { family: 'survey', cActivityId: SURVEY, cAccountId, cActivityResultId })

describe('the lines of a survey', () => {
  it('are the planned ones, with what the customer said last', async () => {
    const [competitor, place, thanks, ...others] = await lines(0)
    expect(others).toEqual([])
    expect(competitor).toMatchObject({
      cActivityResultDetailId: -1,
      resultValue: -1,
      miscValue2: '',
      miscValue2H1: 'Alpine',
      resultValueDisplayH2: 'Nobody',
      minValue: null,
    })
    // The history holds '3', and the query turns it into the name of that option.
    expect(place).toMatchObject({
      cActivityLegendTypeId: 9,
      parentId: 71,
      resultValueDisplayH1: 'Eye level',
      legendname: 'Legend 9',
    })
    // There is nothing to answer here, so the line starts with 1 instead of -1.
    expect(thanks).toMatchObject({ resultValue: 1, resultValueDisplayH1: '' })
  })

  it('stand there once, however many results of an ad hoc survey the office knows', async () => {
    await addRows('cActivityResultDetailHistory', [
      earlier(55, STORE, 71, { miscValue2H1: 'Borealis' }), earlier(40, STORE, 71, { miscValue2H1: 'Castor' }),
    ])
    await addRows('cActivityResultDetail', [{ cActivityResultId: 1, cActivityDetailId: 71 }])
    const said = async (result: number) => (await lines(result)).map(({ miscValue2H1 }) => miscValue2H1)
    // Of the results 40, 50 and 55 the highest one speaks, whatever order they were added in.
    // Result 1 has a single stored line, so just that one comes back.
    expect([await said(0), await said(1)]).toEqual([['Borealis', '', ''], ['Borealis']])
  })

  it('ask nobody to choose where there is nothing to choose from', async () => {
    await database.setData('UPDATE cActivityLegendXref SET active = 0')
    const [, place] = await lines(0)
    // Without an active option the question counts as done although its value is still -1;
    // otherwise it could never be completed.
    expect([kindOf(place).control, kindOf(place).isDone(place), place.resultValue]).toEqual(['none', true, -1])
    await addRows('cActivity', [{ cActivityId: SURVEY, cActivityTypeId: activityType.adHoc }])
    expect(kindOf((await lines(0))[1]).control, 'here the user adds an option').toBe('option')
  })

  it('have an audit where it asks something', async () => {
    await addRows('cActivityDetailAuditXref', [
      { cActivityDetailAuditXrefId: 1, cActivityDetailId: 71, cAuditId: 4, active: 1 },
      { cActivityDetailAuditXrefId: 2, cActivityDetailId: 72, cAuditId: 5, active: 1 },
    ])
    await addRows('cAuditQuestion', [
      { cAuditQuestionId: 1, cAuditId: 4, active: 1 },
      { cAuditQuestionId: 2, cAuditId: 5, active: 0 },
    ])
    expect((await lines(0)).map(({ cAuditId }) => cAuditId)).toEqual([4, 0, 0])
  })

  it('are the stored ones once there is a result', async () => {
    await addRows('cActivityResultDetail', [
      {
        cActivityResultDetailId: 9,
        cActivityResultId: 1,
        cActivityDetailId: 72,
        resultValue: 3,
        resultValueDisplay: 'Eye level',
      },
    ])
    // With a result above 0 the planned lines without a stored row are left out, and the missing
    // `miscValue2` reads as an empty string.
    expect(await lines(1)).toMatchObject([
      { cActivityResultDetailId: 9, cActivityDetailId: 72, resultValue: 3, details: 'Where?', miscValue2: '' },
    ])
  })

  it('stay ruled out, also where there is nothing to answer', async () => {
    const thanks = { cActivityResultId: 1, cActivityDetailId: 73, resultValue: -1 }
    // Earlier versions stored an answer beside the "NA".
    const ruledOut = [-1, 1].map((resultValue) => ({ ...thanks, resultValue, resultValueDisplay: 'NA' }))
    await addRows('cActivityResultDetail', [...ruledOut, thanks])
    // "NA" decides, not the stored number: both ruled-out rows become -1, and the row without "NA"
    // becomes 1 although -1 was stored.
    expect((await lines(1)).map(({ resultValue }) => resultValue)).toEqual([-1, -1, 1])
  })

  it('take up the answers of an earlier result', async () => {
    // The earlier answers move into the current fields and leave the H1 field empty. The detail id
    // is -1, as nothing is stored for them yet.
    expect(await lines(-50)).toMatchObject([
      { cActivityResultDetailId: -1, miscValue2: 'Alpine', resultValueDisplay: 'Alpine', resultValueDisplayH1: '' },
      { resultValue: 3, resultValueDisplay: 'Eye level' },
    ])
  })
})

it('an earlier result that is taken up says what was chosen in words, and is signed anew', async () => {
  const [OPTIONS, SIGNATURE] = [12, 8]
  await addRows('cActivityLegend', [OPTIONS, SIGNATURE].map((id) => ({ cActivityLegendId: id, cActivityLegendTypeId: id })))
  // Option 57 contains the digits of both chosen options, so matching the list '7,5' as mere text
  // would bring in "Flag" by mistake.
  await addRows('cActivityLegendXref', [[5, 'Poster'], [7, 'Display'], [57, 'Flag']].map(([cActivityLegendXrefId, name]) =>
    ({ cActivityLegendXrefId, cActivityLegendId: OPTIONS, name, active: 1 })))
  await addRows('cActivityDetail', [[75, OPTIONS], [76, SIGNATURE]].map(([cActivityDetailId, cActivityLegendId]) =>
    ({ cActivityDetailId, cActivityId: SURVEY, cActivityLegendId, lineNumber: cActivityDetailId, details: 'More', parentId: 0, active: 1 })))
  await addRows('cActivityResultDetailHistory', [
    earlier(50, STORE, 75, { resultValueH1: 1, miscValue2H1: '7,5' }),
    earlier(50, STORE, 76, { resultValueH1: 812, resultValueDisplayH1: '√' }),
  ])
  const [, , options, signature] = await lines(-50)
  // The names follow the order in which the options were chosen, 7 before 5, and not that of their
  // numbers or names.
  expect(options).toMatchObject({ miscValue2: '7,5', resultValueDisplay: 'Display,Poster' })
  expect(signature).toMatchObject({ resultValue: -1, resultValueDisplay: '' })
  const [entry] = await handleRequest('getActivityAdHock', { cActivityId: SURVEY, cAccountId: STORE, chainId: 0 })
  // The answer to the first question comes as the entry's `name`, so `answers` starts with the
  // place and has the options second.
  expect(entry.answers[1].answer).toBe('Display,Poster')
})

describe('the answers to an ad hoc survey', () => {
  // Flattens an entry to its number, store, name and joined answers. A `chainId` of 0 asks for the
  // store alone.
  const entries = async (chainId = 0) =>
    (await handleRequest('getActivityAdHock', { cActivityId: SURVEY, cAccountId: STORE, chainId })).map(
      ({ cActivityResultId, cAccountId, name, answers }) => [
        cActivityResultId,
        cAccountId,
        name,
        answers.map(({ answer }) => answer).join(),
      ],
    )
  const answer = (row: object) =>
    addRows('cActivityResult', [{ cActivityResultId: 1, cAccountId: STORE, cActivityId: SURVEY, SyncFlag: 1, ...row }])

  it('are those of the store, and of its sisters where they count', async () => {
    // Results from the history carry a negative number, which can be passed on as it is to take
    // their answers up again.
    expect(await entries()).toEqual([[-50, STORE, 'Alpine', 'Eye level']])
    expect(await entries(CHAIN)).toEqual([
      [-60, SISTER, 'Zenith', ''],
      [-50, STORE, 'Alpine', 'Eye level'],
    ])
    // For a choice among options '-1' is no answer and reads as empty. Once the question has
    // another type, the same text is a real value and must be kept.
    await database.setData('UPDATE cActivityLegend SET cActivityLegendTypeId = 3 WHERE cActivityLegendId = 9')
    expect((await entries(CHAIN))[0], 'one degree below zero').toEqual([-60, SISTER, 'Zenith', '-1'])
  })

  it('leave out what was taken up again, but not for the number of a rack', async () => {
    await answer({ cActivityId: 5, miscId: 50 })
    // Here 50 belongs to activity 5 and means something else, so the survey's earlier result stays
    // in the list.
    expect(await entries()).toHaveLength(1)
    await answer({ cActivityResultId: 2, miscId: 50 })
    await addRows(
      'cActivityResultDetail',
      [71, 72].map((cActivityDetailId) => ({
        cActivityResultId: 2,
        cActivityDetailId,
        resultValueDisplay: `to ${cActivityDetailId}`,
      })),
    )
    // Result 2 belongs to the survey and took up result 50, so it replaces that one and appears
    // under its own positive number.
    expect(await entries()).toEqual([[2, STORE, 'to 71', 'to 72']])
  })

  it('can be given up with their history', async () => {
    // The command takes the number as the history has it, 50, and not the -50 under which the
    // entry is listed.
    await handleRequest('deleteActivityHistoryById', 50)
    expect(await entries()).toEqual([])
  })
})

it('never gives a new option the number that means "not answered"', async () => {
  await handleRequest('saveActivityLegendXref', { cActivityLegendId: 9, name: 'Window' })
  await handleRequest('saveActivityLegendXref', { cActivityLegendId: 9, name: 'Basket' })
  // The first new option gets min(3, -1) - 1 = -2 and the second min(-2, -1) - 1 = -3, so -1 is
  // skipped. The list is sorted by name, not by number.
  expect(await handleRequest('getActivityLegendXrefById', 9)).toEqual([
    { Id: -3, name: 'Basket' },
    { Id: 3, name: 'Eye level' },
    { Id: -2, name: 'Window' },
  ])
})
