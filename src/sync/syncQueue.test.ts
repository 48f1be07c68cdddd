/*
 * Exercises the sync queue through its exported functions: jobs are registered with addJob, queued
 * with QueueSync and worked off by StartSync, whose promise gives true when no step failed. Log
 * listeners collect what a run writes. The queue, the registered jobs and syncRun are module state
 * that the tests share, and several jobs hang on promises or timers under the test's control, so
 * that a run can be joined, stopped or timed out midway.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { session } from '../database/state'
import { silence, useDevice, useOffice } from '../testing/office'
import { ConnectionLost } from './acrossDrops'
import { addJob, clearQueueSync, isSyncing, LogSync, QueueSync, StartSync, stopSync } from './syncQueue'
import { syncRun } from './syncRun'

beforeEach(async () => {
  await useDevice()
  // Empties the queue only: jobs stay registered between tests until addJob replaces them under
  // the same key.
  clearQueueSync()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.unstubAllEnvs()
})

it('runs one job at a time, and those that a job queues in the same run', async () => {
  const steps: unknown[] = []
  addJob('send', async (id) => {
    steps.push(`${id} begins`)
    await new Promise((done) => setTimeout(done))
    steps.push(`${id} ends`)
    // Job 2 is waiting already, and `true` puts 'next' in front of it, hence the order 1, 'next',
    // 2.
    if (id === 1) QueueSync('send', 'next', true)
  })
  QueueSync('send', 1)
  QueueSync('send', 2)
  expect(await StartSync()).toBe(true)
  expect(steps).toEqual([1, 'next', 2].flatMap((id) => [`${id} begins`, `${id} ends`]))
  expect([session.syncFlag, isSyncing()]).toEqual([1, false])
})

it('asks for what the device lacks of the app, since a run has found the line', async () => {
  const register = vi.fn(async () => ({ active: {} }))
  vi.stubEnv('DEV', false)
  vi.stubGlobal('addEventListener', () => {})
  vi.stubGlobal('navigator', { serviceWorker: { register } })
  // Even with an empty queue the run passes through its finally block, which calls keepAppOffline.
  await StartSync()
  expect(register).toHaveBeenCalled()
})

it('joins the run that is going on, and both hear why something was refused', async () => {
  const heard: string[][] = [[], []]
  let joined: unknown
  addJob('send', async (id) => {
    LogSync(`${String(id)} refused`, true)
    if (id === 2) return
    QueueSync('send', 2)
    // Must not be awaited here: the job would wait for the run that waits for the job. '1 refused'
    // is already written, so this listener misses it.
    joined = StartSync(({ text }) => heard[1].push(text))
  })
  QueueSync('send', 1)
  const run = StartSync(({ text }) => heard[0].push(text))
  expect(await run).toBe(false)
  expect(joined).toBe(run)
  expect(heard).toEqual([['1 refused', '2 refused'], ['2 refused']])
})

it('only silence ends a job: a large photo on a slow line takes its time', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let arrived = 0
  addJob('photo', async () => {
    for (; arrived < 10; arrived++) {
      // Each step takes 100 s of the 120 s allowed, and heard() starts the count afresh. Without
      // it the job would be called off at 120 s, during the second step.
      await new Promise((resolve) => setTimeout(resolve, 100_000))
      syncRun.heard()
    }
  }, 2)
  QueueSync('photo')
  const run = StartSync()
  await vi.advanceTimersByTimeAsync(1_000_000)
  expect([await run, arrived]).toEqual([true, 10])
})

it('ends when the user stops it, with the request that nobody answers and all that waits behind it', async () => {
  const lines: string[] = []
  useOffice(() => silence)
  addJob('next', async () => void lines.push('next'))
  for (const key of ['Routes', 'next']) QueueSync(key)
  const run = StartSync(({ kind, text }) => kind === 'error' && lines.push(text))
  await vi.waitFor(() => expect(isSyncing()).toBe(true))
  stopSync()
  // With syncFlag at -1 and areas still missing, isStillNew keeps the stopped run from marking the
  // database as filled.
  expect([await run, lines, isSyncing(), session.syncFlag]).toEqual([false, ['sync_stopped'], false, -1])
  QueueSync('next')
  expect([await StartSync(), lines.at(-1)]).toEqual([true, 'next'])
})

it('what is asked for after a stop goes once the last answer has come, whatever it says, in one run of its own', async () => {
  const [done, heard]: string[][] = [[], []]
  // The slow job ends once well and once with a lost connection. After a stop, runJob drops the
  // failure unread; handling it would clear the queue, and 'order' and 'payment' with it.
  for (const answer of [undefined, new ConnectionLost('Gone')]) {
    let end = (): void => {}
    addJob('slow', () => new Promise((resolve, reject) => (end = () => (answer ? reject(answer) : resolve()))))
    addJob('send', async (id) => void done.push(`${id}`))
    for (const key of ['slow', 'left']) QueueSync(key)
    const stopped = StartSync(({ text }) => heard.push(text))
    await vi.waitFor(() => expect(isSyncing()).toBe(true))
    stopSync()
    QueueSync('send', 'order')
    const next = StartSync(({ text }) => done.push(text))
    QueueSync('send', 'payment')
    const other = StartSync()
    end()
    expect([await stopped, await next, await other, isSyncing()]).toEqual([false, true, true, false])
  }
  expect([done, heard]).toEqual([['order', 'payment', 'order', 'payment'], ['sync_stopped', 'sync_stopped']])
})

it('calls off a job that never ends, once, and goes on', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  let calledOff: AbortSignal | undefined
  let finishLate = (): void => {}
  const done: string[] = []
  addJob('silent', (_, signal) => {
    calledOff = signal
    return new Promise((resolve) => (finishLate = resolve))
  }, 2)
  addJob('next', async () => {
    // The race in withinTime is decided by now, so this late success neither takes back the red
    // line nor moves the queue.
    finishLate()
    done.push('next')
  })
  QueueSync('silent')
  QueueSync('next')
  const errors: string[] = []
  const run = StartSync(({ kind, text }) => kind === 'error' && errors.push(text))
  await vi.advanceTimersByTimeAsync(2 * 60_000)
  expect([await run, calledOff?.aborted, errors, done]).toEqual([false, true, ['Status: Timed_out'], ['next']])
})

it('has failed when a job says so, or when nobody knows the job', async () => {
  addJob('refused', async () => LogSync('Not sent', true))
  for (const key of ['refused', 'unheard']) {
    QueueSync(key)
    expect(await StartSync()).toBe(false)
  }
  // Each run begins by setting importError back to false, so earlier failures don't count against
  // an empty one.
  expect(await StartSync()).toBe(true)
})
