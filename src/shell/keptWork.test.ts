/*
 * Plays an earlier page and the present one in a single process, against a database in memory.
 * `createForm` acts as a screen: it registers a keeper at once, and a room that is built later and
 * whose `resume` reopens the kept copy. The tests set `form.typed` as a user would and call `keep`
 * themselves instead of waiting for a timer. Keepers and the owners already tried outlive a test,
 * so each test takes names of its own.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createDatabase } from '../database/createDatabase'
import { GetSetting, SaveSetting } from '../database/settings'
import { database, DBScript } from '../framework/dataAccess'
import { handleRequest } from '../framework/commands'
import { onProblem } from '../framework/problems'
import { buildOnFirstUse, load } from '../framework/zorRovo'
import { useMemoryDatabase } from '../testing/memoryDatabase'
import { endKept, forgetKept, isWorkLeft, keepWork, keptSetting, keptSettings, reopenKept } from './keptWork'

/** What is on the screen, the last shown at the end. */
let shown: string[] = []
const problem = vi.fn()

/** A form of a room that the page builds when it is first needed. */
function createForm(name: string) {
  // Only rooms declare members.
  const owner = name as 'Order'
  // The keeper's callbacks share this one object, so a test changes the screen by setting `typed`;
  // an empty text means that nothing is unsaved.
  const form = { typed: '' }
  const keeper = keepWork<{ typed: string }>({
    owner,
    isUnsaved: () => form.typed !== '',
    onScreen: () => ({ ...form }),
    show: ({ typed }) => {
      form.typed = typed
      shown.push(typed)
    },
  })
  buildOnFirstUse({ [owner]: async () => ({ resume: keeper.reopen }) })
  return { ...keeper, form, owner, setting: keptSetting(owner) }
}

beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await handleRequest('loadConfigValues')
  shown = []
  onProblem(problem)
})

it('each room finds what an earlier page left, the last touched on top, also when it was built before the login', async () => {
  const [survey, payment] = [createForm('Survey'), createForm('Payment')]
  // Writes past the keeper, whose own copy stays empty: that makes the setting count as an earlier
  // page's.
  const leave = ({ setting }: typeof survey, typed: string) => SaveSetting(setting, JSON.stringify({ typed }))
  await leave(payment, '50')
  await leave(survey, 'Shelf')
  await leave(payment, '500')
  await SaveSetting(keptSetting('Broken' as 'Order'), '{}')
  await handleRequest('loadConfigValues')
  await load(payment.owner)

  expect(isWorkLeft()).toBe(true)
  await reopenKept()
  expect(shown).toEqual(['Shelf', '500'])
  expect(problem, 'one that can\'t be shown keeps no other from it').toHaveBeenCalledOnce()
  await reopenKept()
  // A second call finds nobody: each owner was marked as tried before it was loaded, the one that
  // failed too.
  expect([shown.length, problem.mock.calls.length, isWorkLeft()], 'once').toEqual([2, 1, false])
})

it('what changes after the copy was written is not kept yet, and no earlier page\'s', async () => {
  const { form, keep, isKept } = createForm('Price')
  form.typed = '50'
  await keep()
  form.typed = '500'
  // The copy holds 50 and the screen 500, so it isn't kept; the setting still equals this page's
  // own copy, so no earlier page left it.
  expect([isKept(), isWorkLeft()]).toEqual([false, false])
  await keep()
  expect([isKept(), isWorkLeft()]).toEqual([true, false])
})

it('no copy is written after the work was stored, and an empty screen leaves none', async () => {
  const { form, keep, inTurn, owner, setting } = createForm('Note')
  form.typed = 'Ring twice'
  await keep()
  const saving = inTurn(async () => {
    await new DBScript().addStatement(forgetKept(owner)).executeSetDataScript()
    form.typed = 'Ring twice, and wait'
    // Called within the turn, it has to return without queueing, or the turn would wait for
    // itself.
    await keep()
    form.typed = ''
  })
  await saving
  const rows = async () => (await database.getData('SELECT parameter FROM cConfig WHERE name = ?', [setting])).rows
  expect(await rows()).toEqual([])
  // The delete reached only the table. The remembered setting still equals the copy, so this
  // writes an empty text, and the row is back without content.
  await keep()
  expect([GetSetting(setting), await rows()]).toEqual(['', [['']]])
})

it('work whose database is emptied leaves no copy, whatever still changes on its screen; what could not be emptied goes on', async () => {
  const { form, keep, isKept, setting } = createForm('Order')
  form.typed = 'Two cases'
  await keep()
  await expect(endKept(async () => { throw new Error('The disk is full') })).rejects.toThrow()
  form.typed = 'Three cases'
  await keep()
  expect(GetSetting(setting)).toContain('Three')

  await endKept((settings) => Promise.all(Object.entries(settings).map(([name, value]) => SaveSetting(name, value))))
  form.typed = 'Late answer'
  await keep()
  expect([keptSettings(), isKept()]).toEqual([[], true])
  // The mark that `endKept` set is lifted only by a `keep` that finds the screen empty; until then
  // whatever is typed goes unwritten.
  form.typed = ''
  await keep()
  form.typed = 'Of the next user'
  await keep()
  expect(GetSetting(setting)).toContain('next')
})
