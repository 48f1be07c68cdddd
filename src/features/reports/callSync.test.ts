/*
 * Puts a visit of today with one survey answer and one photo into the tables, has the sample
 * office run, and then walks the search model through lists, way back, failures and a change of
 * user. The steps build on each other: later checks rely on the trail and the people left by
 * earlier ones.
 */
import { expect, it, vi } from 'vitest'
import '../../commands'
import { iZOR } from '../../database/iZOR'
import { GetSetting, SaveSetting } from '../../database/settings'
import { database } from '../../framework/dataAccess'
import { ZORRovo } from '../../framework/zorRovo'
import { addRows } from '../../testing/memoryDatabase'
import { useSampleOffice } from '../../testing/sampleOffice'
import { useShell } from '../../testing/shell'
import { createCallSync } from './callSync'

// A photo file is replaced by a blob of its own path, so no device file is needed.
vi.mock('../../device/files', () => ({ readFile: async (path: string) => new Blob([path]) }))

const QEL = 2
const { run, fail } = useSampleOffice(QEL)

it('the visits of today are found at the office, down to the answers, and the way back asks nothing', async () => {
  useShell()
  expect(await run('Customers', 'Activity', 'ActivityHistory')).toEqual([])
  const { rows: [[cAccountId, cActivityId, cActivityDetailId]] } = await database.getData(`
    SELECT cAccountId, cActivityId, cActivityDetailId FROM cActivityResultDetailHistory JOIN cActivity USING (cActivityId)
    WHERE cActivityTypeId = 2`)
  // One moment serves all the dates, so the visit falls within the form's first range, which is
  // today.
  const now = iZOR.now()
  const visit = { cAccountId, SyncFlag: 1 }
  await addRows('cAccountStartEndTime', [{ ...visit, cAccountStartEndTimeId: 77, TypeId: 1, startDateTime: now, endDateTime: now }])
  await addRows('cActivityResult', [{
    ...visit, cActivityResultId: 31, cActivityId, cActivityTypeId: 2, cActivityStatusId: 3, cAccountStartEndTimeId: 77, name: 'Survey',
    cImpActivityResultId: 0, startDateTime: now, insertDateTime: now,
  }])
  await addRows('cActivityResultDetail', [
    { cActivityResultDetailId: 1, cActivityResultId: 31, cActivityDetailId, resultValue: 12, resultValueDisplay: 'A & B' },
  ])
  await addRows('cFile', [
    { ...visit, cFileId: -1, cFileTypeId: 3, title: 'Shelf', nameFile: 'shelf.jpg', fileDate: now, AccountStartEndTimeId: 77, active: 1 },
  ])
  expect(await run()).toEqual([])

  const { report, find, shown, openRecords, openRow, activate, enter } = createCallSync()
  // The own visits are found without the list of people.
  await fail('silent', 'spGetEmployeeOrgTree')
  // Not awaited, since the people are still being asked for. What the next check reads is set
  // before `activate` first waits.
  activate(() => {}).catch(() => {})
  const own = { value: GetSetting('cContactId'), label: GetSetting('username') }
  expect([report.isFormOpen, report.form.rep, report.reps]).toEqual([true, own.value, [own]])
  await find()
  const accounts = shown()!
  // The form now names another range, yet the surveys below are found: opening records uses the
  // range of the last search.
  enter({ startDate: '2020-01-01', endDate: '2020-01-01' })
  expect(accounts.rows).toMatchObject([{ Id: cAccountId, srv: 1, pic: 1, auth: 0, crs: 0 }])
  await openRecords('surveys', accounts.rows[0])
  expect(shown()!.rows).toMatchObject([{ ct: 1 }])
  await openRow(shown()!, shown()!.rows[0])
  expect(shown()!.rows).toMatchObject([{ ln: 'A & B', v: 12 }])

  // From here the search fails, so the surveys can only come back from the trail, and a failed
  // `find` must leave them on show.
  await fail('error', 'spSearchActivityResultAll')
  ZORRovo.Main!.ui.onUiBack()
  expect(shown()).toMatchObject({ level: 'surveys', rows: [{ ct: 1 }] })
  await expect(find()).rejects.toThrow('500')
  expect(shown()!.level).toBe('surveys')
  await fail('none')
  // The list still holds the user alone, so activating reads the people again.
  await activate(() => {})
  expect(report.reps).toEqual([{ value: own.value, label: expect.stringContaining(' ') }])

  enter({ account: '1&table=x' })
  await find()
  expect(shown()).toMatchObject({ level: 'accounts', rows: [] })
  enter({ account: '1|2' })
  await expect(find()).rejects.toThrow('err_bar')
  // Another user must find neither the rows nor the account entered by the one before.
  await SaveSetting('cContactId', '1002')
  await activate(() => {})
  expect([shown(), report.form]).toMatchObject([undefined, { rep: '1002', account: '' }])
})
