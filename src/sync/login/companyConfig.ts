import { config } from '../../config'
import { GetSetting } from '../../database/settings'
import { noteSlot } from '../../database/slotNotes'
import { session } from '../../database/state'
import { isSafeAddress, postForm } from '../../framework/http'
import { logError } from '../../framework/nativeMessages'
import { Lang } from '../../lang/lang'
import { Refusal } from '../../ui'
import { checkLogo } from '../companyLogos'
import { addressOf, readDocument, ReplyProblem } from '../protocol'
import { saveSettings } from '../saveSettings'
import { connectionProblem, LoggedIn } from './login'

const PATIENCE = 20_000

/** What the central service knows of a company, by the setting that keeps it. */
export type Company = Record<'Company' | 'dbName' | 'Address' | 'Slogan' | 'WebService', string>

function readCompany(text: string): Company {
  const { TotalRecords, Result } = readDocument(text)
  const row = Result?.[0]
  if (!Number(TotalRecords) || !row) throw new Refusal(Lang.trans('gen_msg_10'))
  const { n, db, add, sl, url } = row
  // Every login of this company goes there.
  if (!isSafeAddress(String(url))) throw new ReplyProblem(Lang.trans('The company has no safe address'))
  return {
    Company: String(n ?? ''), dbName: String(db ?? ''), Address: String(add ?? ''), Slogan: String(sl ?? ''),
    WebService: String(url),
  }
}

/** Asks the central service for a company by its account number; changes nothing here. */
export async function askCompany(cAccountId: string): Promise<Company> {
  try {
    const fields: [string, string][] = [['table', 'cfg'], ['id', config.accessIdentifier], ['db', cAccountId]]
    return readCompany((await postForm(addressOf(config.centralService), fields, { timeout: PATIENCE })).text)
  } catch (failure) {
    throw await connectionProblem(Lang.trans('con_err'), failure)
  }
}

/** From here on requests go to this company, and need a new login. */
export async function saveCompany(company: Company): Promise<void> {
  LoggedIn(false)
  await saveSettings(company)
  noteSlot()
  session.webservice = company.WebService
  checkLogo().catch(logError)
}

/** The configuration of the company whose account number is set. */
export const GetConfig = async (): Promise<void> => saveCompany(await askCompany(GetSetting('cAccountId')))
