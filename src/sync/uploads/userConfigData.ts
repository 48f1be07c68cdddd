import { session } from '../../database/state'
import { command, registerCommands, type CommandsOf } from '../../framework/commands'
import { database } from '../../framework/dataAccess'
import { encodePairs } from '../../framework/http'
import { sql } from '../../framework/sql'
import { Lang } from '../../lang/lang'
import { postRecord } from '../protocol'
import { syncRun } from '../syncRun'
import { answersOf } from './chain'

type Change = [name: string, value: string, userId: number, changedBy: number]

/** Tells the office that a user's setting was changed here. */
async function updateConfigSendBCF([name, value, userId, changedBy]: Change): Promise<boolean> {
  const fields = encodePairs([
    ['configname', name], ['parameter', value], ['configuserid', userId], ['configupuserid', changedBy],
  ])
  const reply = await postRecord(`table=updateUserConfig${session.loginData}&${fields}`, { timeout: 20_000 })
  const [answer] = answersOf(reply)
  const isConfirmed = Number(answer?.iId ?? 0) > 0
  if (isConfirmed) await database.setData(sql`UPDATE cConfig SET syncFlag = 0 WHERE name = ${name}`)
  else syncRun.fail(`${Lang.label('Status')} ${Lang.label('Error')} ${name}`)
  return isConfirmed
}

const updateConfigSentVCF = ([isConfirmed]: [boolean]): boolean => isConfirmed

const uploadCommands = registerCommands({ updateUserConfig: command([updateConfigSendBCF], updateConfigSentVCF) })

declare module '../../framework/commands' { interface Commands extends CommandsOf<typeof uploadCommands> {} }
