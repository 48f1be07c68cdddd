import { DBScript } from '../framework/dataAccess'
import { hasColumn, storedColumns } from './createDatabase'
import { columnDefinitions, creation, indexCreations, type Column, type TableName } from './schema'

/**
 * The rows of these tables belong to others: a waiting row takes its owners along. Children stand before their owners.
 */
const owners: Partial<Record<TableName, Partial<Record<TableName, string>>>> = {
  cTaskDetailFileXref: { cTaskDetail: 'cTaskDetailId', cTaskFile: 'cTaskFileId' },
  cTaskFileXref: { cTask: 'cTaskId', cTaskFile: 'cTaskFileId' },
  cTaskNote: { cTask: 'cTaskId' },
  cTaskDetail: { cTask: 'cTaskId', cTaskQuestion: 'cTaskQuestionId', cTaskAnswer: 'cTaskAnswerId' },
  cTaskAnswer: { cTaskQuestion: 'cTaskQuestionId' },
  cTaskQuestion: {},
  cTaskFile: {},
  cTask: {
    cTaskStatus: 'cTaskStatusId', cTaskPriority: 'cTaskPriorityId', cTaskType: 'cTaskTypeId',
    cTaskCategory: 'cTaskCategoryId',
  },
  cTaskStatus: {},
  cTaskPriority: {},
  cTaskType: {},
  cTaskCategory: {},
}

/** What a required column holds where the old table has nothing; a row that waits must not come out as deleted. */
function emptyValue({ name, type }: Column): string {
  if (name === 'active') return '1'
  return /char|date/i.test(type) ? "''" : '0'
}

/** What a column of the new table takes from the old one. */
function takenFrom(stored: Map<string, Set<string>>, table: TableName, column: Column): string {
  const value = hasColumn(stored, table, column.name) ? column.name : 'NULL'
  return column.type.includes('NOT NULL') ? `coalesce(${value}, ${emptyValue(column)})` : value
}

/** Makes the tables anew and empty, but for the rows that still wait for their upload and those that they belong to. */
async function rebuild(tables: TableName[]): Promise<void> {
  const stored = await storedColumns()
  const script = new DBScript()
  for (const table of tables) {
    const columns = columnDefinitions(table)
    const key = columns[0].name
    const kept = tables.flatMap((child) => {
      const link = owners[child]?.[table]
      return link ? [`${key} IN (SELECT ${link} FROM ${child})`] : []
    })
    if (hasColumn(stored, table, 'SyncFlag')) kept.push('coalesce(SyncFlag, 1) = 1')
    script
      .addStatement(`ALTER TABLE ${table} RENAME TO ${table}Old`)
      .addStatement(creation(table))
      .addStatement(`INSERT OR REPLACE INTO ${table} (${columns.map(({ name }) => name).join(', ')})
        SELECT ${columns.map((column) => takenFrom(stored, table, column)).join(', ')} FROM ${table}Old
        WHERE ${kept.join(' OR ') || 'FALSE'}`)
      .addStatement(`DROP TABLE ${table}Old`)
    // The old table's went with it.
    for (const index of indexCreations()) if (index.table === table) script.addStatement(index.statement)
  }
  await script.executeSetDataScript()
}

export const rebuildContractLinks = (): Promise<void> => rebuild(['cContractFileXref'])
export const rebuildTasks = (): Promise<void> => rebuild(Object.keys(owners) as TableName[])
