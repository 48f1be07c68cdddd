/*
 * Tests the device functions in a real browser page, against a database in memory: position,
 * damaged or missing files, and the clock of a visit with its warnings. Each test starts with new
 * tables and with the toolbar buttons and message box rendered, and looks at what the user would
 * see or at the rows left behind. Geolocation is replaced by set answers, and the clock tests run
 * on fake timers, so no test waits for a real position or a real visit.
 */
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it, vi, type MockInstance } from 'vitest'
import { page } from 'vitest/browser'
import { createDatabase } from '../../database/createDatabase'
import { rememberSetting } from '../../database/settings'
import { remove, saveFile } from '../../device/files'
import { createLocalNotification, onNotification, resetLocalNotifications } from '../../device/notifications'
import { storedPath } from '../../device/storedFiles'
import { database } from '../../framework/dataAccess'
import { addRows, useMemoryDatabase } from '../../testing/memoryDatabase'
import { loadLanguage } from '../../lang/lang'
import { confirm, MessageBox } from '../../ui'
import '../../ui/styles/index.css'
import { backgroundFN, FIVE_MINUTES_LEFT, foregroundFN, startCallTimer, stopCallTimer, TIME_OVER } from './callTimer'
import { DeviceButtons } from './DeviceButtons'
import { damagedFiles, missingFile, openFile } from './documentFiles'
import { getGeo, saveGPSData } from './gps'

const minute = 60_000
let dispose = (): void => {}
beforeEach(async () => {
  // The order matters: the tables are created in the memory database, and the phrases are loaded
  // before anything that shows them is rendered.
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  // Local storage outlives a test, so a refusal noted by one would silence the message in the
  // next.
  localStorage.removeItem('gpsDeny')
  // What is shown over them has a place of its own.
  dispose = render(() => <><DeviceButtons /><MessageBox /></>, document.body.appendChild(document.createElement('div')))
})
afterEach(() => {
  dispose()
  // Without this the fake clock of one test would stop the timers of those after it.
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const rows = async (query: string) => (await database.getData(query)).rows

type Fix = { latitude: number; longitude: number } | { code: number }
/**
 * Sets two separate things: the permission that the browser reports beforehand, and the answer
 * when the position is asked for. An answer with a `code` goes to the failure callback, any other
 * to the success callback.
 */
function answerPosition(answer: Fix, state: PermissionState = 'prompt'): MockInstance {
  vi.spyOn(navigator.permissions, 'query').mockResolvedValue({ state } as PermissionStatus)
  return vi.spyOn(navigator.geolocation, 'getCurrentPosition').mockImplementation((found, failed) => {
    // PERMISSION_DENIED is added because a real error carries that constant, and code can compare
    // against it.
    if ('code' in answer) failed?.({ ...answer, PERMISSION_DENIED: 1 } as GeolocationPositionError)
    else found({ coords: answer } as GeolocationPosition)
  })
}

it('who refuses the position hears once what that means, and is asked no more once the browser knows it', async () => {
  // Returns the texts that were open and closes them with OK, so that the next call reports only
  // what has come since.
  const told = async () => {
    const messages = page.getByRole('dialog').elements().map(({ textContent }) => textContent)
    if (messages.length) await page.getByRole('button', { name: 'OK' }).click()
    return messages
  }
  answerPosition({ code: 1 })
  await saveGPSData(2, 77)
  expect(await told()).toEqual([expect.stringContaining('Deny GPS')])
  const asked = answerPosition({ code: 1 }, 'denied')
  // Drops the calls counted so far, so that the check below covers only the time after the browser
  // knows the refusal.
  asked.mockClear()
  for (const _ of [1, 2]) expect([await getGeo(), await told()]).toEqual([undefined, []])
  expect(asked).not.toHaveBeenCalled()

  // A position that was found ends the silence: the timeout that follows, code 3, says nothing,
  // but a new refusal is told once more.
  answerPosition({ latitude: 47.4, longitude: 8.5 })
  await getGeo()
  answerPosition({ code: 3 })
  expect([await getGeo(), await told()]).toEqual([undefined, []])
  answerPosition({ code: 1 })
  expect([await getGeo(), await told()]).toEqual([undefined, [expect.any(String)]])
})

it('what a refusal means takes the place of no question, and is told again after one that has taken its own', async () => {
  const refusal = page.getByText('Deny GPS')
  answerPosition({ code: 1 })
  const asked = confirm('harmless', 'Info', 'Synchronize now?')
  await getGeo()
  await page.getByRole('button', { name: 'Yes' }).click()
  // The question was still there to be answered, so the refusal hadn't pushed it aside.
  expect(await asked).toBe(true)

  await getGeo()
  await expect.element(refusal).toBeVisible()
  // This question replaces the refusal before anybody pressed OK, which is why the next attempt
  // must tell it again.
  void confirm('harmless', 'Info', 'Synchronize now?')
  await page.getByRole('button', { name: 'Yes' }).click()
  await getGeo()
  await expect.element(refusal).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
})

it('a position is stored with its record', async () => {
  answerPosition({ latitude: 47.4, longitude: 8.5 })
  // A record id of 0 stores nothing; only the row for 77 is expected below.
  await saveGPSData(2, 0)
  await saveGPSData(2, 77)
  expect(await rows('SELECT pkTypeId, pkId, latitude, longitude, SyncFlag FROM cGPSData')).toEqual([[2, 77, 47.4, 8.5, 1]])
})

it('damaged and missing files are fetched again, saved reports are not', async () => {
  await addRows('cFile', [12, 15, 16, 17].map((cFileId) => ({ cFileId, SyncFlag: 0 })))
  // Not awaited, because the test has to look at the message while it is open.
  void damagedFiles('12.pdf,15.jpg')
  await expect.element(page.getByText('Found 2 damaged files')).toBeVisible()
  void missingFile(16)
  await expect.element(page.getByText('Missing File!')).toBeVisible()
  void missingFile(17, '17_rpt.pdf')
  await expect.element(page.getByText('Local Copy not found!')).toBeVisible()
  await page.getByRole('button', { name: 'OK' }).click()
  // -1 marks a file to be fetched again. 17 is missing from the list because its name, 17_rpt.pdf,
  // is that of a saved report.
  expect(await rows('SELECT cFileId FROM cFile WHERE SyncFlag = -1')).toEqual([[12], [15], [16]])
})

it('a damaged document is told of, and fetched again; one that has not gone up yet stays to be sent', async () => {
  await addRows('cFile', [{ cFileId: 12, SyncFlag: 0 }, { cFileId: 15, SyncFlag: 1 }])
  for (const name of ['12.pdf', '15.jpg']) {
    // A web page stored under the name of a document is what makes the file count as damaged.
    await saveFile(storedPath('document', name), new Blob(['<html>Not found</html>']))
    await openFile(storedPath('document', name))
    await expect.element(page.getByText('This file is damaged!')).toBeVisible()
    await page.getByRole('button', { name: 'OK' }).click()
    await remove(storedPath('document', name))
  }
  // Both files were told of, but only the one with SyncFlag 0 turned to -1; 15 keeps its 1 and so
  // is still sent.
  expect(await rows('SELECT cFileId, SyncFlag FROM cFile')).toEqual([[12, -1], [15, 1]])
})

const visitClock = () => document.querySelector('#callTimeBtn')

it('the visit clock counts down, then up in red, and goes with the visit', () => {
  vi.useFakeTimers()
  rememberSetting('CallTimeAlertMinutes', 30)
  startCallTimer(new Date(Date.now() + 20 * minute))
  expect([visitClock()?.textContent, visitClock()?.className]).toEqual(['00:20:00', ''])
  // 25 minutes into a visit with 20 left, the end is 5 minutes past: 30 planned minutes and 5 more
  // give 00:35:00.
  vi.advanceTimersByTime(25 * minute)
  expect([visitClock()?.textContent, visitClock()?.className]).toEqual(['00:35:00', 'red'])
  stopCallTimer(true)
  expect(visitClock()).toBeNull()
})

it('a planned warning flashes the clock of a visit, and shows none without one; a cancelled one never comes', () => {
  vi.useFakeTimers()
  onNotification(foregroundFN, backgroundFN)
  createLocalNotification(TIME_OVER, 'Maximum time reached!', 10)
  resetLocalNotifications()
  createLocalNotification(FIVE_MINUTES_LEFT, 'Warning 5 minutes left to complete call!', 20)
  // Due after 5 seconds, before any clock shows, so it must pass without making one appear.
  createLocalNotification(TIME_OVER, 'Of a visit that is not open yet', 5)
  vi.advanceTimersByTime(6000)
  expect(visitClock()).toBeNull()
  startCallTimer(new Date(Date.now() + 20 * minute))
  // Now at 19 seconds. Had the cancelled warning come at 10, its last flash at 16 would have left
  // the clock red.
  vi.advanceTimersByTime(13_000)
  expect(visitClock()?.className).toBe('')
  // At 20.1 seconds the first flash of the five-minute warning is on; 1.5 seconds later the second
  // step turns the colour off.
  vi.advanceTimersByTime(1100)
  expect(visitClock()?.className).toBe('red')
  vi.advanceTimersByTime(1500)
  expect(visitClock()?.className).toBe('')
  stopCallTimer(true)
  expect(localStorage.getItem('plannedNotifications')).toBe('[]')
})

it("the warning of a visit that has ended doesn't colour the clock of the next one", () => {
  vi.useFakeTimers()
  startCallTimer(new Date(Date.now() - 1000))
  backgroundFN(TIME_OVER)
  // The flashes are set for 0, 1.5, 3, 4.5 and 6 seconds, so three are still to come when the
  // visit ends here.
  vi.advanceTimersByTime(2000)
  stopCallTimer(true)
  startCallTimer(new Date(Date.now() + 20 * minute))
  // At 7 seconds all of them have run out. The last would have left red, but each compares the
  // planned end with the one it was started for, and the new visit has another.
  vi.advanceTimersByTime(5000)
  expect(visitClock()?.className).toBe('')
})
