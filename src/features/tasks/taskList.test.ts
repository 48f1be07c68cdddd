/*
 * Checks the search and the paging of the task list against an in-memory database, with the
 * editor's card faked. One test looks at which tasks a search text finds, the other follows the
 * page across leaving the list and coming back.
 */
import { beforeEach, expect, it } from 'vitest'
import { handleRequest } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { ZORRovo } from '../../framework/zorRovo'
import { openCompany } from '../../testing/company'
import { addRows } from '../../testing/memoryDatabase'
import { fakeCard, useShell } from '../../testing/shell'
import { PAGE } from './taskData'
import { createTaskList } from './taskList'

/**
 * The tasks differ in id and name alone, so the id decides their order: the highest comes first.
 */
const task = (cTaskId: number) => ({
  cTaskId,
  cTaskPriorityId: 2,
  cTaskStatusId: 1,
  cTaskTypeId: 2,
  cTaskCategoryId: 1,
  name: `Task ${cTaskId}`,
  createdBy: 3,
  taskDateTime: '2026-12-01T08:00:00+01:00',
  active: 1,
})

beforeEach(async () => {
  await openCompany()
  for (const table of ['cTaskStatus', 'cTaskPriority', 'cTaskCategory'])
    await addRows(
      table,
      [1, 2, 3].map((id) => ({ [`${table}Id`]: id, name: `${id}`, active: 1 })),
    )
})

it('a task is found without the accents and capitals of its name and note, and whatever blanks stand around them', async () => {
  await addRows('cTask', [{ ...task(1), name: 'Étagère vide', note: 'Rayon Café' }, task(2)])
  const found = async (searchField: string, criteria: string) =>
    (await handleRequest('searchTask', { searchField, criteria })).tasks.map(({ cTaskId }) => cTaskId)
  expect([await found('name', 'ETAGÈRE'), await found('note', ' cafe '), await found('note', '')]).toEqual([[1], [1], [2, 1]])
})

it('back from a new task its page is on show, and from the last one of a page the page before', async () => {
  await addRows(
    'cTask',
    Array.from({ length: PAGE }, (_, index) => task(index + 1)),
  )
  useShell()
  // The fake editor adds a task with a negative id, as the device does, and that one sorts behind
  // the others.
  Object.assign(ZORRovo, { EditTask: fakeCard('EditTask', { newTask: () => addRows('cTask', [task(-1)]) }) })
  const { list, activate, add } = createTaskList()
  const shown = () => [list.search.page, list.tasks.length, list.tasks.at(-1)?.cTaskId]

  await activate()
  expect(shown()).toEqual([0, PAGE, 1])
  await add()
  await activate()
  // PAGE + 1 tasks are more than add() counted, so activate turns to page 1, where the new one
  // stands alone.
  expect(shown()).toEqual([1, 1, -1])
  // Status 3 takes the task out of the open ones. Page 1 no longer exists then, and run falls back
  // to page 0.
  await database.setData('UPDATE cTask SET cTaskStatusId = 3 WHERE cTaskId = -1')
  await activate()
  expect(shown()).toEqual([0, PAGE, 1])
})
