import { NEVER } from '../../database/lastSync'
import { database } from '../../framework/dataAccess'
import type { Fields } from '../../framework/http'
import { acrossDrops } from '../acrossDrops'
import { askOffice, readResultSets } from '../protocol'
import { addJob } from '../syncQueue'
import { syncRun } from '../syncRun'
import { storeSet } from './storeSets'

/** The first question of a contract names its form. */
const forms = `SELECT cItemId AS cFileId FROM cActivityDetail JOIN cContract USING (cActivityId)
  WHERE lineNumber = 1 AND cItemId > 0 AND cActivityDetail.active = 1 AND cContract.active = 1`

/** An amendment is written on the signed contract, wherever that was signed. */
const amendable = `SELECT copy.cFileId FROM cContractFileXref copy JOIN cContract signed USING (cContractId)
  JOIN cContract amendment ON amendment.parentId = iif(signed.parentId > 0, signed.parentId, signed.cContractId)
  JOIN cActivityAccount offered ON offered.cActivityId = amendment.cActivityId
    AND offered.cAccountId = copy.cAccountId
  WHERE copy.active = 1 AND amendment.active = 1 AND offered.active = 1`

/** Those that are listed already need no second look. */
const unlisted = `SELECT cFileId FROM (${forms} UNION ${amendable}) WHERE cFileId NOT IN (SELECT cFileId FROM cFile)`

/**
 * A new device leaves the documents to a later run, which may take long. Nobody can end a visit with half a contract,
 * so what contracts are written on comes at once. All others are still asked for: the date of the documents stays.
 */
async function listContractForms(): Promise<void> {
  const { rows } = await database.getData(unlisted)
  if (!rows.length) return
  const wanted = new Set(rows.flat().map(Number))
  const before: Fields = [['stype', 2], ['SyncFlag', -1], ['lastSync', NEVER]]
  const options = { timeout: 60_000, signal: syncRun.end.signal }
  const { sets } = readResultSets(await acrossDrops(() => askOffice('cFiles', { before, ...options })))
  for (const set of sets.filter(({ table }) => table === 'cFiles')) {
    await storeSet({ ...set, Result: set.Result.filter(({ Id }) => wanted.has(Number(Id))) }, 'none')
  }
}

addJob('ContractForms', listContractForms)
