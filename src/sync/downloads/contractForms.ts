import { NEVER } from '../../database/lastSync'
import { database } from '../../framework/dataAccess'
import type { Fields } from '../../framework/http'
import { askOffice, readResultSets } from '../protocol'
import { addJob } from '../syncQueue'
import { syncRun } from '../syncRun'
import { storeSet } from './storeSets'

/** The first question of a contract names its form. Those that are listed already need no second look. */
const unlisted = `SELECT cItemId FROM cActivityDetail JOIN cContract USING (cActivityId)
  WHERE lineNumber = 1 AND cItemId > 0 AND cActivityDetail.active = 1 AND cContract.active = 1
    AND cItemId NOT IN (SELECT cFileId FROM cFile)`

/**
 * A new device leaves the documents to a later run, which may take long. Nobody can end a visit with half a contract,
 * so the forms of contracts come at once. All others are still asked for: the date of the documents stays.
 */
async function listContractForms(): Promise<void> {
  const { rows } = await database.getData(unlisted)
  if (!rows.length) return
  const wanted = new Set(rows.flat().map(Number))
  const before: Fields = [['stype', 2], ['SyncFlag', -1], ['lastSync', NEVER]]
  const { sets } = readResultSets(await askOffice('cFiles', { before, timeout: 60_000, signal: syncRun.end.signal }))
  for (const set of sets.filter(({ table }) => table === 'cFiles')) {
    await storeSet({ ...set, Result: set.Result.filter(({ Id }) => wanted.has(Number(Id))) }, 'none')
  }
}

addJob('ContractForms', listContractForms)
