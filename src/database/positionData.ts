/*
 * Stores positions in `cGPSData`, by either of two paths. A position that is known already is
 * saved in one go; otherwise a row is opened first, and its key, handed back to the caller, later
 * closes it with the position found or removes it. The functions build the statements, and the
 * commands registered at the end make them callable by name.
 */
import { command, doneVCF, registerCommands, type CommandsOf } from '../framework/commands'
import { database, DBScript, type QueryResult } from '../framework/dataAccess'
import { sql } from '../framework/sql'
import { gpsKinds } from './accountCodes'
import { iZOR } from './iZOR'
import { insert } from './rows'

/** Where records were made. */

type GPSPoint = [
  pkTypeId: number, pkId: number, latitude: number, longitude: number, insertDateTime: string, SyncFlag: number,
]

async function saveGPSDataBCF(
  [pkTypeId, pkId, latitude, longitude, time, SyncFlag]: GPSPoint,
): Promise<QueryResult> {
  const script = new DBScript()
    .addStatement(insert('cGPSData', {
      cGPSDataId: null, pkTypeId, pkId, latitude, longitude, insertDateTime: time, SyncFlag,
    }))
  // For this kind `pkId` is an account id, not the key of a `cAccount` row, so all contacts of the
  // account move together.
  if (pkTypeId === gpsKinds.customer) {
    script.addStatement(sql`UPDATE cAccount SET latitude = ${latitude}, longitude = ${longitude}
      WHERE cAccountId = ${pkId}`)
  }
  return script.executeSetDataScript()
}

/**
 * A row for a position that the device is still looking for: it follows its record when that
 * takes the office's id meanwhile.
 */
async function openGPSDataBCF([pkTypeId, pkId]: [pkTypeId: number, pkId: number]): Promise<QueryResult> {
  // Latitude, longitude and time stay empty until the row is closed.
  return database.setData(insert('cGPSData', { cGPSDataId: null, pkTypeId, pkId, SyncFlag: 1 }))
}

type FoundPosition = Pick<GeolocationCoordinates, 'latitude' | 'longitude'>

/** Without a position the row goes. */
async function closeGPSDataBCF([cGPSDataId, found]: [
  cGPSDataId: number, found?: FoundPosition,
]): Promise<QueryResult> {
  if (!found) return database.setData(sql`DELETE FROM cGPSData WHERE cGPSDataId = ${cGPSDataId}`)
  // The time is that of the closing, not of the opening. Unlike `saveGPSData`, this leaves the
  // coordinates in `cAccount` as they are.
  return database.setData(sql`UPDATE cGPSData SET latitude = ${found.latitude}, longitude = ${found.longitude},
    insertDateTime = ${iZOR.now()}
    WHERE cGPSDataId = ${cGPSDataId}`)
}

const positionCommands = registerCommands({
  saveGPSData: command([saveGPSDataBCF], doneVCF),
  openGPSData: command([openGPSDataBCF], ([saved]: [QueryResult]): number | null => saved.insertedID),
  closeGPSData: command([closeGPSDataBCF], doneVCF),
})

declare module '../framework/commands' { interface Commands extends CommandsOf<typeof positionCommands> {} }
