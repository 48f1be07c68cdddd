/*
 * Runs `readyLoadApp` from its first read of the settings to the work that it leaves running, with
 * a database in memory and a bare object in place of the home menu. The tests share `iZOR`,
 * `slots` and `ZORRovo` and put nothing back there, so each sets its own `Init` and `NewDB` before
 * it starts the app. What start-up doesn't await is waited for with `vi.waitFor`.
 */
import { expect, it, vi } from 'vitest'
import '../commands'
import { iZOR } from '../database/iZOR'
import { clearSettings, SaveSetting } from '../database/settings'
import { slots } from '../database/state'
import { database } from '../framework/dataAccess'
import { DatabaseFailure, type Job } from '../framework/engine'
import { pause } from '../framework/pause'
import { DAY } from '../framework/values'
import { turningTheClock } from '../testing/clock'
import { addRows, useMemoryDatabase } from '../testing/memoryDatabase'
import { useDevice } from '../testing/office'
import { ZORRovo } from '../framework/zorRovo'
import { message } from '../ui/messageBox'
import type { HomeMenu } from './homeMenu'
import { homeMenuItems } from './menuItems'
import { readyLoadApp } from './startUp'

it('without its settings the app stops before anything is written, and a second try starts it', async () => {
  const engine = await useMemoryDatabase()
  clearSettings()
  let isBroken = true
  const written: string[] = []
  // Stands between the app and the engine: a read of `cConfig` fails while `isBroken`, and the SQL
  // of scripts and changes is noted before it runs. `CREATE` is left out, because `createSettings`
  // comes before the read that fails.
  database.reopen(async () => async (job: Job) => {
    if (isBroken && job.kind === 'query' && job.statement.sql.includes('cConfig')) throw new DatabaseFailure('disk I/O error', 'statement')
    const statements = job.kind === 'script' ? job.statements : job.kind === 'change' ? [job.statement] : []
    written.push(...statements.map(({ sql }) => sql.trim()).filter((sql) => !sql.startsWith('CREATE')))
    return engine.run(job)
  })
  const showWelcome = vi.fn()
  Object.assign(ZORRovo, { Welcome: { showWelcome } })
  Object.assign(iZOR, { Init: vi.fn(async () => {}), NewDB: () => true })
  const home = { checkNavSecurity: vi.fn() } as unknown as HomeMenu

  await expect(readyLoadApp(home)).rejects.toThrow('disk I/O error')
  expect([written, vi.mocked(iZOR.Init).mock.calls, showWelcome.mock.calls]).toEqual([[], [], []])

  isBroken = false
  await readyLoadApp(home)
  expect([vi.mocked(home.checkNavSecurity).mock.calls.length, showWelcome.mock.calls.length]).toEqual([1, 1])
})

it('that the start stalls is said until it has ended after all', async () => {
  await useDevice('2026-12-22T08:00:00+01:00')
  let told: string | undefined
  await turningTheClock(async () => {
    Object.assign(iZOR, { Init: () => pause(40_000), NewDB: () => false })
    const started = readyLoadApp({ checkNavSecurity: () => {} } as HomeMenu)
    // Between two moments: at 30 seconds the watch has put up its message, and at 40 `Init` ends
    // and the `finally` of `readyLoadApp` answers it.
    await pause(35_000)
    told = message()?.title
    await started
  })
  expect([told, message()]).toEqual(['Timeout', undefined])
})

it('the badge of the messages follows the day while the app stays open', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval'], now: new Date('2026-12-22T20:00:00') })
  await useDevice('2026-12-22T08:00:00+01:00')
  await addRows('cMessage', [{ cMessageId: 1, startDate: '2026-12-23', endDate: '2026-12-23', cMessageStatusId: 2, active: 1 }])
  Object.assign(iZOR, { Init: async () => {}, NewDB: () => false })
  const badges: unknown[] = []
  slots.setIconBadge = (name, count) => { if (name === 'Messages') badges.push(count) }
  await readyLoadApp({ checkNavSecurity: () => {} } as HomeMenu)
  for (const days of [1, 2, 3]) {
    await vi.waitFor(() => expect(badges).toHaveLength(days))
    await vi.advanceTimersByTimeAsync(DAY)
  }
  vi.useRealTimers()
  // The message is for the 23rd alone: 0 on the 22nd, 1 on the 23rd, 0 on the 24th. The last turn
  // of the loop moves on to the 25th, which may add a fourth count.
  expect(badges.slice(0, 3)).toEqual([0, 1, 0])
})

it('whoever is clocked in finds the way to clock out after a reload, though the office has taken "Timesheet" away', async () => {
  await useDevice()
  await SaveSetting('ShowTimeSheetIcon', 'false')
  await addRows('cEmployeeTime', [{ cEmployeeTimeId: 1, cEmployeeTimeTypeId: 1, CheckInDate: iZOR.now() }])
  Object.assign(iZOR, { Init: async () => {}, NewDB: () => false })
  let menu: string[] = []
  // Start-up calls this before it has looked up who is clocked in, and `showWhoIsClockedIn` calls
  // it again without being awaited. The later call replaces `menu`.
  await readyLoadApp({ checkNavSecurity: () => { menu = homeMenuItems().map(({ id }) => id) } } as HomeMenu)
  await vi.waitFor(() => expect(menu).toContain('TimeSheet'))
})
