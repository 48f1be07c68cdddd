import { config } from '../config'
import { GetSetting } from '../database/settings'
import { session } from '../database/state'
import { fileForm } from '../device/transfer'
import { stayAwake } from '../device/wakeLock'
import { firstOf } from '../framework/firstOf'
import { encodePairs, sendForm } from '../framework/http'
import { Lang } from '../lang/lang'
import { addressOf, readDocument } from './protocol'

export interface Mail {
  from: string
  /** One address or several. */
  to: string
  subject: string
  body: string
}

export interface Attachment {
  name: string
  content: Blob
}

/** What the office says of a mail: 1 for one that it has sent, or else why it hasn't. */
export interface MailAnswer {
  Id: number
  msg: string
}

export const FILE_PATIENCE = 300_000

/** Sends a file with a message, through the company's web service. */
export async function emailFiles(
  { to, from, subject, body }: Mail,
  { name, content }: Attachment,
  calledOff?: AbortSignal,
): Promise<MailAnswer> {
  const query = encodePairs(Object.entries({ table: 'sendEmail', to, from, subject, body, fileName: name }))
  const address = `${addressOf(session.webservice)}?${query}${session.loginData}`
  const signal = firstOf(AbortSignal.timeout(FILE_PATIENCE), calledOff)
  const sleepAgain = await stayAwake()
  try {
    const [answer] = readDocument(await sendForm(address, fileForm(name, content), { signal })).Result ?? []
    return { Id: Number(answer?.Id ?? 0), msg: String(answer?.msg ?? '') }
  } finally {
    sleepAgain()
  }
}

/** What a customer has committed to, as a page to keep. */
export interface Recap {
  cActivityResultId: number
  recipients: string
  page: string
}

/** Sends a customer the recap of a commitment. */
export const emailCommFile = (
  { cActivityResultId, recipients, page }: Recap,
  calledOff?: AbortSignal,
): Promise<MailAnswer> => {
  const from = GetSetting('FromEMail') || config.noReplyAddress
  const mail = { to: recipients, from, subject: Lang.trans('gen_msg_104'), body: Lang.trans('gen_msg_105') }
  return emailFiles(mail, { name: `${cActivityResultId}.html`, content: new Blob([page]) }, calledOff)
}
