import { GetSetting } from '../../database/settings'
import { session } from '../../database/state'
import { zip } from '../../device/zip'
import { databaseName } from '../../framework/databaseSlot'
import { appName, currentbuild, currentver } from '../../framework/environment'
import { postForm } from '../../framework/http'
import { copyStoredDatabase } from '../../framework/storedDatabase'
import { Lang } from '../../lang/lang'
import {
  emailCommFile, emailFiles, type Attachment, type Mail, type MailAnswer, type Recap,
} from '../../sync/emailFiles'
import { connectionProblem } from '../../sync/login/login'
import { addressOf, readDocument, ReplyProblem } from '../../sync/protocol'
import { getdeviceInfo } from '../../sync/smallRequests'
import { Refusal } from '../../ui'

export const PATIENCE = 30_000

const notSent = (reason: string): Refusal =>
  new Refusal(reason ? `${Lang.label('gen_msg_98')} ${reason}` : Lang.trans('gen_msg_98'))

/** Whatever goes wrong, its sender hears first that the mail has not gone. */
async function orSayWhy<T>(work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (failure) {
    if (failure instanceof Refusal) throw notSent(failure.message)
    throw await connectionProblem(Lang.trans('gen_msg_98'), failure)
  }
}

async function post({ to, from, subject, body }: Mail): Promise<void> {
  const address = `${addressOf(session.webservice)}?table=sendEmail${session.loginData}`
  const { text } = await postForm(address, Object.entries({ to, from, subject, body }), { timeout: PATIENCE })
  try {
    readDocument(text)
  } catch (failure) {
    // Offices confirm in words of their own; only a refused login means that nothing was sent.
    if (!(failure instanceof ReplyProblem)) throw failure
  }
}

/** The company's web service sends it: the app talks to no mail server. */
export const sendEMail = (mail: Mail): Promise<void> => orSayWhy(post(mail))

async function confirmed(answering: Promise<MailAnswer>): Promise<void> {
  const { Id, msg } = await answering
  if (Id !== 1) throw new Refusal(msg)
}

/** Sends a customer the recap of a commitment, at once. */
export const mailRecap = (recap: Recap, calledOff: AbortSignal): Promise<void> =>
  orSayWhy(confirmed(emailCommFile(recap, calledOff)))

/** What support needs to know of the device, before what its user has written. */
function withDeviceFacts(description: string): string {
  const [deviceId, , version, platform] = getdeviceInfo()
  return [
    `Customer Account#: ${GetSetting('cAccountId')}`,
    `User: ${GetSetting('username')}`,
    `${appName} Version: ${currentver} (${currentbuild})`,
    `User DeviceId: ${GetSetting('cUserDeviceId')}`,
    `Device: ${platform}`,
    `iOS Version: ${version}`,
    `UDID: ${deviceId}`,
    `Description: ${description}`,
  ].join('\r')
}

/** A copy of this device's database, as it is now. */
export async function zipDB(): Promise<Attachment> {
  const name = databaseName()
  return { name: `${name}.zip`, content: await zip(`${name}.sqlite3`, await copyStoredDatabase()) }
}

export const eMailDatabase = (mail: Mail, copy: Attachment): Promise<void> =>
  orSayWhy(confirmed(emailFiles({ ...mail, body: withDeviceFacts(mail.body) }, copy)))
