import { beforeAll, beforeEach, describe, expect, it } from 'vitest'
import '../../../commands'
import { activityStatus, activityType } from '../../../database/activityCodes'
import { createDatabase } from '../../../database/createDatabase'
import type { Contact } from '../../../database/models'
import { SaveSetting } from '../../../database/settings'
import { handleRequest } from '../../../framework/commands'
import { database } from '../../../framework/dataAccess'
import { openSurvey, storeCheck } from '../../../testing/activity'
import '../../../testing/keysFromOne'
import { addRows, useMemoryDatabase } from '../../../testing/memoryDatabase'
import { CHECKED, DRAWN, NOT_APPLICABLE, UNANSWERED, type Question } from '../lines'
import { opened } from '../openActivity'
import type { ContractNumber, ContractOf } from './contractData'
import { fillContractSurvey } from './contractModel'
import { signedName } from './contractNumbers'
import { fieldMap, prefills, type FieldDefinition } from './fieldMap'

const [STORE, VISIT, CONTRACT, AMENDMENT, OTHER_AMENDMENT] = [2000, 31, 1, 2, 3]
const customer = {
  cAccountId: STORE,
  name: 'Kiosk',
  city: '',
  custom: [
    { Id: 3, name: 'Store number', value: 'A/7' },
    { Id: 1002, name: 'Size', value: 'Large' },
  ],
} as unknown as Contact
const signer = { customer, number: 'CC-7' }

const question = (cActivityDetailId: number, kind: number, answer: Partial<Question> = {}): Question =>
  ({
    cActivityDetailId,
    cActivityLegendTypeId: kind,
    cActivityResultDetailId: -1,
    resultValue: UNANSWERED,
    miscValue2: '',
    resultValueDisplay: '',
    minValue: null,
    maxValue: null,
    ...answer,
  }) as Question

const [ACCOUNT, ANSWER, COMPUTED, SIGNATURE, BUTTON] = [1, 2, 5, 6, 8]
const definition = (type: number, more: Partial<FieldDefinition> = {}): FieldDefinition => ({
  cContractDataId: 1,
  cContractFieldTypeId: type,
  name: '',
  source1: '',
  formatfn: '',
  required: 0,
  misc1Id: 0,
  misc2Id: 0,
  pageNumber: 1,
  posx: 10,
  posy: 20,
  width: 100,
  height: 16,
  fontSize: 11,
  ...more,
})

describe('a form', () => {
  beforeAll(async () => {
    await useMemoryDatabase()
    await createDatabase()
    await SaveSetting('userName', 'Anna')
  })
  const answered = [
    question(1, 2, { resultValue: 1, resultValueDisplay: 'Yes' }),
    question(2, 2, { resultValue: 0, resultValueDisplay: 'No' }),
    question(3, 9, { resultValue: 148, resultValueDisplay: 'Eye level' }),
    question(4, 12, { resultValue: 1, miscValue2: '5,8', resultValueDisplay: 'Poster,Display' }),
    question(5, 5, { resultValue: 1, miscValue2: '7935551234' }),
    question(6, 3, { resultValue: 0, resultValueDisplay: '0' }),
    question(7, 5, { resultValueDisplay: NOT_APPLICABLE }),
    question(8, 9, { resultValueDisplay: NOT_APPLICABLE }),
    question(10, 8, { resultValue: DRAWN, resultValueDisplay: CHECKED }),
    question(9, 12, { resultValueDisplay: NOT_APPLICABLE }),
  ]
  it.each<[string, Partial<FieldDefinition> & { type: number }, string | undefined]>([
    ['a field of the customer', { type: ACCOUNT, source1: 'name' }, 'Kiosk'],
    ['one that nobody knows is left to the signer', { type: ACCOUNT, source1: 'city' }, ''],
    ['nothing but texts and numbers of the customer', { type: ACCOUNT, source1: 'custom' }, ''],
    ["the contract's number", { type: COMPUTED, source1: 'getContractNumber()' }, 'CC-7'],
    ['a custom field', { type: COMPUTED, source1: 'getCustomFieldValue(3);' }, 'A/7'],
    ['a setting', { type: COMPUTED, source1: 'GetSetting("userName", 1)' }, 'ANNA'],
    ['a chosen option', { type: COMPUTED, source1: 'convertCustomFieldOption(1, 2, "Large", "none")' }, '1'],
    [
      'an option that was never chosen',
      { type: COMPUTED, source1: 'convertCustomFieldOption(1, 9, "Large", "none")' },
      'none',
    ],
    ['a program, which is not run', { type: COMPUTED, source1: 'alert(document.cookie)' }, ''],
    ['a name that every object has', { type: COMPUTED, source1: 'toString()' }, ''],
    ['an answer', { type: ANSWER, misc1Id: 5 }, '7935551234'],
    ['a zero', { type: ANSWER, misc1Id: 6 }, '0'],
    [
      'a formatted answer',
      { type: ANSWER, misc1Id: 5, formatfn: 'simple_format(tmpVal, "(###) ###-####")' },
      '(793) 555-1234',
    ],
    [
      'no empty boxes for a question that does not apply',
      { type: ANSWER, misc1Id: 7, formatfn: 'simple_format(tmpVal, "(###) ###-####")' },
      undefined,
    ],
    ['no option of a question that does not apply', { type: ANSWER, misc1Id: 8 }, undefined],
    ['none of several options either', { type: ANSWER, misc1Id: 9 }, undefined],
    ['that somebody has signed', { type: ANSWER, misc1Id: 10 }, CHECKED],
    ['a cross for a signature', { type: ANSWER, misc1Id: 10, formatfn: 'convertBoolToX(tmpVal, 1)' }, 'X'],
    ['an unknown format', { type: ANSWER, misc1Id: 5, formatfn: 'eval(tmpVal)' }, '7935551234'],
    ['a cross for yes', { type: ANSWER, misc1Id: 1, formatfn: 'convertBoolToX(val, 1)' }, 'X'],
    ['no field for no', { type: ANSWER, misc1Id: 2, formatfn: 'convertBoolToX(val, 1)' }, undefined],
    ["an option's name", { type: ANSWER, misc1Id: 3 }, 'Eye level'],
    ['a cross for an option', { type: ANSWER, misc1Id: 3, formatfn: 'convertBoolToX(tmpVal, 148)' }, 'X'],
    ['a cross for one of several', { type: ANSWER, misc1Id: 4, formatfn: 'convertBoolToX(tmpVal, 8)' }, 'X'],
    ['a question that the survey lacks', { type: ANSWER, misc1Id: 99, source1: 'as usual' }, 'as usual'],
  ])('shows %s', (_, { type, ...more }, text) => {
    expect(fieldMap([definition(type, more)], answered, signer)[0]?.text).toBe(text)
  })

  it('asks for no signature that a button leads to, and shows no button without its field', () => {
    const signature = (cContractDataId: number) => definition(SIGNATURE, { cContractDataId, required: 1 })
    const button = definition(BUTTON, { cContractDataId: 9, misc1Id: 7, misc2Id: 5, formatfn: '1,1,0.5,2' })
    const empty = definition(ANSWER, { cContractDataId: 5 })
    const placed = (fields: FieldDefinition[]) =>
      fieldMap(fields, [], signer).map(({ id, isRequired }) => [id, isRequired])
    expect(placed([empty, signature(7), signature(8), button])).toEqual([
      [5, false],
      [7, false],
      [8, true],
    ])
    const filled = { ...empty, source1: 'Second signer' }
    expect(fieldMap([filled, button], [], signer)[1]).toMatchObject({
      leadsTo: 7,
      label: { x: 10, y: 20, width: 50, height: 32 },
    })
  })

  it('answers what is known, but nothing that was stored', () => {
    const questions = [question(1, 5), question(2, 2), question(3, 3), question(4, 5, { cActivityResultDetailId: 12 })]
    const fields = [
      definition(ACCOUNT, { source1: 'name', misc1Id: 1 }),
      definition(ANSWER, { source1: '0', misc1Id: 2 }),
      definition(ANSWER, { source1: 'NA ', misc1Id: 3 }),
      definition(ACCOUNT, { source1: 'name', misc1Id: 4 }),
    ]
    expect(
      prefills(fields, questions, signer).map(([{ cActivityDetailId }, answer]) => [cActivityDetailId, answer]),
    ).toEqual([
      [1, { miscValue2: 'Kiosk', resultValueDisplay: 'Kiosk', resultValue: 1 }],
      [2, { resultValue: 0, resultValueDisplay: 'No' }],
    ])
  })
})

it('names a signed file without the signs of a path', () => {
  expect(signedName('../A/7', 'CC:1', 5)).toBe('E_..-A-7_CC-1_5.pdf')
})

it('reads a definition that names nothing but its field, and gives it room', async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows('cContractField', [{ cContractFieldId: 1, cContractFieldTypeId: SIGNATURE, active: 1 }])
  await addRows('cContractData', [{ cContractDataId: 1, cContractId: CONTRACT, cContractFieldId: 1, active: 1 }])
  const [signature] = fieldMap(await handleRequest('getContractData', CONTRACT), [], signer)
  expect(signature).toMatchObject({ page: 1, x: 0, y: 0, width: 200, height: 50, text: '', name: '' })
})

it('counts what the visit has found, unless its question takes no such number', async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows('cActivityResult', [{ cActivityResultId: 8, cAccountStartEndTimeId: VISIT }])
  await addRows('cActivityDetail', [{ cActivityDetailId: 70, cActivityLegendId: 6 }])
  await addRows(
    'cActivityResultDetail',
    [2, 4].map((resultValue) => ({ cActivityResultId: 8, cActivityDetailId: 70, resultValue })),
  )
  await addRows(
    'cContractField',
    [1, 2].map((id) => ({
      cContractFieldId: id,
      cContractFieldTypeId: COMPUTED,
      source1: `getRatingSKUCount(6, ${id})`,
      active: 1,
    })),
  )
  await addRows(
    'cContractData',
    [1, 2].map((id) => ({ cContractDataId: id, cContractId: CONTRACT, cContractFieldId: id, active: 1 })),
  )
  const activity = storeCheck({ cActivityTypeId: activityType.contract, cAccountId: STORE })
  openSurvey(VISIT, { ...activity, intVal: CONTRACT } as typeof activity, [question(1, 3), question(2, 3, { maxValue: 1 })])
  await fillContractSurvey()
  expect(opened.lines.map(({ resultValue }) => resultValue)).toEqual([2, UNANSWERED])
})

it('is filled for a customer whom the office has closed since the visit began', async () => {
  await useMemoryDatabase()
  await createDatabase()
  await addRows('cAccount', [{ cAccountId: STORE, cContactId: 1, name: 'Kiosk', active: 0 }])
  await addRows('cContractField', [{ cContractFieldId: 1, cContractFieldTypeId: ACCOUNT, source1: 'name', active: 1 }])
  await addRows('cContractData', [{ cContractDataId: 1, cContractId: CONTRACT, cContractFieldId: 1, misc1Id: 1, active: 1 }])
  const activity = storeCheck({ cActivityTypeId: activityType.contract, cAccountId: STORE })
  openSurvey(VISIT, { ...activity, intVal: CONTRACT } as typeof activity, [question(1, 5)])
  await fillContractSurvey()
  expect(opened.lines[0].resultValueDisplay).toBe('Kiosk')
})

describe('a signed contract', () => {
  const of = (cContractId: number, parentId = 0): ContractOf => ({ cContractId, parentId, cAccountId: STORE })
  const numberFor = (contract: ContractOf): Promise<ContractNumber> => handleRequest('getContractNumber', contract)
  const rows = async (query: string) => (await database.getData(query)).rows

  beforeEach(async () => {
    await useMemoryDatabase()
    await createDatabase()
    await addRows('cContract', [
      { cContractId: CONTRACT, parentId: 0, active: 1 },
      { cContractId: AMENDMENT, parentId: CONTRACT, active: 1 },
      { cContractId: OTHER_AMENDMENT, parentId: CONTRACT, active: 1 },
    ])
    await addRows(
      'cContractNumber',
      [1, 2].map((id) => ({ cContractNumberId: id, cContractId: CONTRACT, number: `700${id}`, active: 1 })),
    )
  })

  const sign = async (contract: ContractOf, cActivityResultId: number, number?: ContractNumber) =>
    handleRequest('saveContract', {
      contract,
      number: number ?? (await numberFor(contract)),
      nameFile: `${cActivityResultId}.pdf`,
      activity: storeCheck({
        cActivityResultId,
        cAccountId: STORE,
        cActivityTypeId: activityType.contract,
        cAccountStartEndTimeId: VISIT,
        cActivityStatusId: activityStatus.complete,
      }),
      lines: [],
    })

  it('uses up a number; each amendment gets the next one, and what is signed again one of its own', async () => {
    expect(await sign(of(CONTRACT), 41)).toBe(1)
    expect(await sign(of(AMENDMENT, CONTRACT), 42)).toBe(-1)
    expect(await sign(of(OTHER_AMENDMENT, CONTRACT), 43)).toBe(-2)
    expect(await sign(of(CONTRACT), 44)).toBe(-3)
    expect(
      await rows('SELECT cContractNumberId, number, active, SyncFlag FROM cContractNumber ORDER BY 1 DESC'),
    ).toEqual([
      [2, '7002', 1, null],
      [1, '7001', 0, 1],
      [-1, '7001-1', 0, 1],
      [-2, '7001-2', 0, 1],
      [-3, '7001.1', 0, 1],
    ])
    expect(
      await rows('SELECT cContractId, cContractNumberId, cFileId FROM cContractFileXref ORDER BY cFileId DESC'),
    ).toEqual([
      [CONTRACT, 1, -41],
      [AMENDMENT, -1, -42],
      [OTHER_AMENDMENT, -2, -43],
      [CONTRACT, -3, -44],
    ])
    expect(await rows('SELECT refNumber, nameFile, cFileTypeId, SyncFlag FROM cFile WHERE cFileId = -42')).toEqual([
      ['42', '42.pdf', 1, 1],
    ])
    expect(await rows('SELECT miscId FROM cActivityResult ORDER BY cActivityResultId')).toEqual([[1], [-1], [-2], [-3]])
  })

  /** What the customer has signed, the latest first. */
  async function addCopies(copies: [contract: number, number: string][]): Promise<void> {
    const ids = copies.map((_, index) => 90 - index)
    await addRows(
      'cContractNumber',
      copies.map(([, number], index) => ({ cContractNumberId: ids[index], cContractId: CONTRACT, number, active: 0 })),
    )
    await addRows(
      'cContractFileXref',
      copies.map(([cContractId], index) => ({
        cContractFileXrefId: ids[index],
        cContractId,
        cAccountId: STORE,
        cContractNumberId: ids[index],
        cFileId: ids[index],
        active: 1,
      })),
    )
    await addRows(
      'cFile',
      copies.map(([, number], index) => ({ cFileId: ids[index], nameFile: `${number}.pdf`, active: 1 })),
    )
  }

  it.each<[string, [contract: number, number: string][], string]>([
    ['a first amendment', [[CONTRACT, '5000003']], '5000003-1'],
    ['the next one', [[AMENDMENT, '5000003-1'], [CONTRACT, '5000003']], '5000003-2'],
    ['one whose contract is not known', [[AMENDMENT, '5000003-1']], '5000003-2'],
    ['ten and more', [[AMENDMENT, '53-9'], [OTHER_AMENDMENT, '53-10'], [CONTRACT, '53']], '53-11'],
    ['one of an office that files them as contracts', [[CONTRACT, '53-1'], [CONTRACT, '53']], '53-2'],
    ['one of a number with a dash of its own', [[CONTRACT, 'CC-2001']], 'CC-2001-1'],
    ['one of a number with a year', [[CONTRACT, '2024-0001']], '2024-0001-1'],
    ['the next one of a number with a year', [[AMENDMENT, '2024-0001-1'], [CONTRACT, '2024-0001']], '2024-0001-2'],
    ['the contract that was signed last', [[CONTRACT, '52'], [AMENDMENT, '51-4'], [CONTRACT, '51']], '52-1'],
  ])('numbers %s', async (_, copies, next) => {
    await addCopies(copies)
    await sign(of(AMENDMENT, CONTRACT), 42)
    expect(await rows('SELECT number FROM cContractNumber WHERE cContractNumberId < 0')).toEqual([[next]])
  })

  it.each<[string, [contract: number, number: string][], string | undefined]>([
    ['first signed', [[CONTRACT, '7']], undefined],
    ['signed after another one', [[OTHER_AMENDMENT, '7-1'], [CONTRACT, '7']], undefined],
    ['signed again', [[OTHER_AMENDMENT, '7-2'], [AMENDMENT, '7-1'], [CONTRACT, '7']], '7.pdf'],
    ['signed to a new contract', [[CONTRACT, '8'], [AMENDMENT, '7-1'], [CONTRACT, '7']], undefined],
  ])('knows what an amendment is written on that is %s', async (_, copies, nameFile) => {
    await addCopies(copies)
    expect((await handleRequest('getUnamendedCopy', of(AMENDMENT, CONTRACT)))?.nameFile).toBe(nameFile)
  })

  it('names its contract also without a number; a number that is too long gives way', async () => {
    await database.setData('DELETE FROM cContractNumber')
    expect(await numberFor(of(CONTRACT))).toMatchObject({ number: '0', cContractNumberId: 0 })
    await sign(of(CONTRACT), 41)
    await sign(of(CONTRACT), 42, { cContractNumberId: 5, number: '1'.repeat(21), isFree: 1, isCounted: 0 })
    expect(
      await rows(`SELECT copy.cContractId, number
        FROM cContractFileXref copy JOIN cContractNumber USING (cContractNumberId)
      ORDER BY cFileId DESC`),
    ).toEqual([
      [CONTRACT, '0'],
      [CONTRACT, '42.000'],
    ])
  })

  it('is no contract with an empty number', async () => {
    await database.setData("UPDATE cContractNumber SET number = iif(cContractNumberId = 1, NULL, '')")
    expect(await numberFor(of(CONTRACT))).toMatchObject({ number: '0', cContractNumberId: 0 })
  })

  it('finds a free number beside a copy that has none', async () => {
    await addRows('cContractFileXref', [{ cContractFileXrefId: 5, cContractId: CONTRACT, cAccountId: STORE, active: 1 }])
    expect(await numberFor(of(CONTRACT))).toMatchObject({ cContractNumberId: 1, number: '7001', isFree: 1 })
  })

  it('is stored whole or not at all, and can be stored again', async () => {
    await database.setData(
      "CREATE TRIGGER full BEFORE INSERT ON cActivityResult BEGIN SELECT RAISE(ABORT, 'full'); END",
    )
    await expect(sign(of(CONTRACT), 41)).rejects.toThrow()
    expect(
      await rows(
        'SELECT (SELECT count(*) FROM cFile), (SELECT count(*) FROM cContractFileXref), active FROM cContractNumber',
      ),
    ).toEqual([
      [0, 0, 1],
      [0, 0, 1],
    ])
    await database.setData('DROP TRIGGER full')
    expect(await sign(of(CONTRACT), 41)).toBe(1)
  })
})
