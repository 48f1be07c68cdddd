/*
 * Plays random working days of somebody who visits stores, and checks that no work gets lost
 * between device and office. A seed decides the edition, the user, the settings, the steps and the
 * faults of the synchronisations. `fieldWork` is taken before each step and each synchronisation,
 * and `expectKept` compares it with what is there afterwards; at night `expectTheSame` demands
 * that both sides agree. The clock, `files` and `worker` are shared by all of it, and the clock
 * runs on from one day to the next.
 */
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { config } from '../config'
import { iZOR } from '../database/iZOR'
import { isMerchandising, setEdition } from '../framework/environment'
import { anyDays, luckOf, rows } from '../testing/company'
import { fieldWork, sentWork, workAtOffice, type FieldWork } from '../testing/fieldWork'
import { speak } from '../testing/language'
import { useSampleOffice } from '../testing/sampleOffice'
import { chance, goHomeForTheNight, hearPagesClose, isHome, openPage, takeStep, worker } from '../testing/storeWorker'
import { user } from '../testing/user'
import { queueUploads } from './uploads'

/**
 * The factories of `vi.mock` are moved above the imports, so what they use must be hoisted as
 * well.
 */
const { files } = vi.hoisted(() => ({ files: new Map<string, Blob>() }))
vi.mock('../device/files', () => ({
  saveFile: async (path: string, content: Blob) => void files.set(path, content),
  readFile: async (path: string) => files.has(path) && new File([files.get(path)!], path.split('/').at(-1)!),
  remove: async (path: string) => files.delete(path),
}))
vi.mock('../device/camera', () => ({ photograph: async () => new Blob(['photo']) }))
vi.mock('../device/position', () => ({ takeFix: async () => ({ position: { latitude: 47.1, longitude: 8.5 } }) }))
vi.mock('../device/sounds', async (original) => ({ ...await original<object>(), playScan: () => {} }))
vi.mock('../shell/devices/documentFiles', async (original) => ({ ...await original<object>(), openFile: async () => {} }))
vi.mock('../ui/keepInView', () => ({ keepInView: () => {} }))
// Waiting only moves the clock on. `later` is read when somebody pauses, so it may be declared
// further down.
vi.mock('../framework/pause', async (original) => ({ ...await original<object>(), pause: async (time: number) => later(time / 1000) }))

const later = (seconds: number): void => void vi.setSystemTime(Date.now() + seconds * 1000)
/**
 * Without the variable this is `NaN`, which counts as not given: each day then draws an edition of
 * its own.
 */
const EDITION = Number(process.env.EDITION)
if (EDITION) {
  setEdition(EDITION)
  if (!isMerchandising()) throw new Error(`Nobody visits stores in edition ${EDITION}`)
}

beforeAll(() => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 27, 9) })
  hearPagesClose()
})
const office = useSampleOffice()
beforeEach(async () => {
  await speak('English')
  const listen = (): void => {}
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: listen })
  vi.stubGlobal('document', { querySelector: () => null, documentElement: {}, addEventListener: listen, removeEventListener: listen })
  files.clear()
})
afterAll(() => void vi.useRealTimers())

const one = <T>(choices: readonly T[]): T => worker.luck.one(choices)
const flags = [
  'AllowClosedActivityEdit', 'ShowEntryDist', 'ShowActivityScanQty', 'AutoSaveActivities', 'ShowActivityInvoice', 'ShowTimeSheetIcon',
]
const anySettings = () => Object.fromEntries(flags.map((flag) => [flag, one(['true', 'false'])]))

const AREAS = [
  'Customers', 'Products', 'Notes', 'Activity', 'ActivityAccount', 'ActivityGrid', 'ActivityHistory', 'ActivityRackXref',
  'cContract', 'cTask', 'cAudit',
]
const FAULTS = ['error', 'refusedRecord', 'dropped', 'dropped', 'refusal', 'empty']
const KINDS = ['all', 'newActivityResult', 'syncAccountStartTime', 'newFile', 'newTask', 'newTaskDetail', 'newActivityRackXref', 'newOrder']

/**
 * What the user hasn't deleted or changed is still here, or at least at the office. A note whose answer was lost stands
 * here twice: changed in one of its rows, it is that one note again as soon as the office has both.
 */
async function expectKept(before: FieldWork): Promise<void> {
  const now = await fieldWork()
  // Only keys are compared: a record that is still here with other content passes, and the office
  // is asked only when something is gone.
  const gone = [...before].filter(([key]) => !now.has(key))
  if (!gone.length) return
  const arrived = office.stored("SELECT 'note ' || made FROM received WHERE kind = 'syncNote'").flat()
  const there = new Set([...workAtOffice(office).keys(), ...arrived])
  expect(gone.filter(([key]) => !there.has(key)), 'what is gone').toEqual([])
}

async function synchronise(fault = 'none', areas: string[] = []): Promise<void> {
  later(10)
  const before = await fieldWork()
  // The fault applies to this first run, whose errors are ignored. The run with `areas` follows
  // without it, and both are measured against the work from before the fault.
  await office.fail(fault, one(KINDS))
  await office.run()
  await office.fail('none')
  if (areas.length) await office.run(...areas)
  await expectKept(before)
}

/** Numbers of another table. */
const links: [table: string, column: string, owner: string][] = [
  ['cActivityResultDetail', 'cActivityResultId', 'cActivityResult'],
  ['cActivityResultMisc', 'cActivityResultId', 'cActivityResult'],
  ['cActivityResult', 'cAccountStartEndTimeId', 'cAccountStartEndTime'],
  ['cTaskDetail', 'cTaskId', 'cTask'], ['cTaskDetail', 'cTaskQuestionId', 'cTaskQuestion'],
  ['cTaskNote', 'cTaskId', 'cTask'], ['cTaskFileXref', 'cTaskId', 'cTask'],
  ['cTaskFileXref', 'cTaskFileId', 'cTaskFile'], ['cTaskDetailFileXref', 'cTaskFileId', 'cTaskFile'],
  ['cTaskDetailFileXref', 'cTaskDetailId', 'cTaskDetail'], ['cTaskDetailTmp', 'cTaskFileId', 'cTaskFile'],
  ['cTaskDetailTmp', 'cAccountStartEndTimeId', 'cAccountStartEndTime'],
]

async function expectTheSame(): Promise<void> {
  const waiting = Object.entries((await queueUploads()).kinds).filter(([, records]) => records.length)
  expect(waiting, 'what waits for ever').toEqual([])
  const there = workAtOffice(office)
  // One way only: each piece of sent work must be at the office with the same content, but the
  // office may have more.
  const differing = [...await sentWork()].filter(([key, content]) => there.get(key) !== content)
  expect(differing.map(([key, here]) => ({ key, here, there: there.get(key) }))).toEqual([])
  for (const [table, column, owner] of links) {
    // The owner's key is its name with "Id", such as `cTask` and `cTaskId`. An empty link passes,
    // since `NULL NOT IN` a filled list isn't true in SQL.
    const lost = await rows(`SELECT * FROM ${table} WHERE ${column} NOT IN (SELECT ${owner}Id FROM ${owner})`)
    expect(lost, `${table} without its ${owner}`).toEqual([])
  }
  const known = (await rows("SELECT 'photos/' || nameFile FROM cFile")).flat()
  expect([...files.keys()].filter((path) => path.startsWith('photos/') && !known.includes(path)), 'photos of nothing').toEqual([])
}

/** One of a chain, with racks; one with a contract; and two whom earlier visits have asked. */
async function chooseShops(): Promise<typeof worker.shops> {
  const assigned = (activity: number) => `SELECT * FROM (
    SELECT cAccountId FROM cActivityAccount WHERE cActivityId = ${activity} AND active = 1 ORDER BY 1 LIMIT 1)`
  // SQLite takes `ORDER BY` and `LIMIT` only at the end of a `UNION`, hence a `SELECT` around each
  // part. A shop found twice stays one, so there are four at most.
  const found = await rows(`${assigned(5)} UNION ${assigned(9)} UNION SELECT * FROM (
    SELECT cAccountId FROM cAccount WHERE cContactTypeId = 1 AND isPrimary = 1 AND parentId = 0
      AND cAccountId IN (SELECT cAccountId FROM cActivityResultDetailHistory) ORDER BY 1 LIMIT 2)`)
  return found.map(([cAccountId]) => [Number(cAccountId), chance(0.8) ? 1 : 2])
}

/** A day that has found something, or any, in one `EDITION` or all. */
it.each(anyDays() ?? [4002])('day %d ends with the same here and at the office', async (seed) => {
  Object.assign(worker, { luck: luckOf(seed), crashes: [] })
  // The app's own random numbers come from a second sequence, so that they don't shift the
  // worker's draws.
  vi.spyOn(Math, 'random').mockImplementation(luckOf(-seed).next)
  // A given edition saves a draw, which shifts all later ones: a seed that failed with `EDITION`
  // set is the same day only with it set again.
  const edition = EDITION || one([2, 2, 3, 5])
  const who = one(['demo', 'demo', 'manager'])
  const logIn = () => iZOR.Login(who, config.sampleAccount.password, async () => true)
  await office.startDevice(edition, one(['sample', 'usual']), { ...anySettings(), CreateCameraActivity: 'true' })
  await logIn()
  office.stored('UPDATE cActivity SET required = 0')
  expect(await office.run(...AREAS)).toEqual([])
  worker.shops = await chooseShops()
  openPage()
  const done = [`edition ${edition}, ${who}`]
  try {
    for (let step = 0; step < 150; step++) {
      later(30)
      const before = await fieldWork()
      done.push(await takeStep())
      // After a step that deletes or changes something, by its own name or by what the user has
      // read, a missing record proves nothing. The next step starts from a new `before`.
      if (!/delet|\.change/i.test([done.at(-1), ...user.read].join())) await expectKept(before)
      // Synchronising, new settings and another login happen only at home, never in the middle of
      // a visit.
      if (!isHome()) continue
      if (chance(0.2)) await synchronise(one(FAULTS), chance(0.3) ? AREAS : [])
      if (chance(0.1)) office.changeSettings(anySettings())
      if (chance(0.1)) await logIn()
    }
    await goHomeForTheNight()
    await synchronise()
    await expectTheSame()
    // Fetching everything once more must not undo or double what has just been found equal.
    await synchronise('none', AREAS)
    await expectTheSame()
    expect(worker.crashes).toEqual([])
    // The clock is set once for all seeds. From 9:00, 150 steps of 30 seconds take at least 75
    // minutes, and 14 hours more lead past midnight.
    later(14 * 3600)
  } catch (failure) {
    // The steps so far go in front of the message, so that a failure tells its whole day; `cause`
    // keeps the original stack.
    throw new Error(`${done.join(', ')}: ${(failure as Error).message}`, { cause: failure })
  }
})
