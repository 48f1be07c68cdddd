import { expect, it, vi } from 'vitest'
import { iZOR } from '../database/iZOR'
import { clearSettings } from '../database/settings'
import { database } from '../framework/dataAccess'
import { DatabaseFailure, type Job } from '../framework/engine'
import { useMemoryDatabase } from '../testing/memoryDatabase'
import { ZORRovo } from '../framework/zorRovo'
import type { HomeMenu } from './homeMenu'
import { readyLoadApp } from './startUp'

it('without its settings the app stops before anything is written, and a second try starts it', async () => {
  const engine = await useMemoryDatabase()
  clearSettings()
  let isBroken = true
  const written: string[] = []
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
