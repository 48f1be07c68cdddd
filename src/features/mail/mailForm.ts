/*
 * Holds all that is typed into the mail form in one store, for free mail, a call-back request or a
 * copy of the database. createEmail fills the store after a login check; send checks the entries,
 * builds the mail, chooses how to post it and empties the store on success. A keeper saves written
 * text so that resume can bring it back on a later page. A failed check or request throws and
 * leaves the text in place.
 */
import { createStore } from 'solid-js/store'
import { config } from '../../config'
import { GetSetting, SaveSetting } from '../../database/settings'
import { appName } from '../../framework/environment'
import { isValidEmail } from '../../framework/utilities'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { addEmailContact } from '../../shell/emailContacts'
import { keepWork } from '../../shell/keptWork'
import { checkLoginCredentials } from '../../shell/loginGate'
import { FILE_PATIENCE, type Mail } from '../../sync/emailFiles'
import { confirm, createRequests, inform, phraseOptions, Refusal, type Option } from '../../ui'
import type { MailRequest } from './screens'
import { eMailDatabase, PATIENCE, sendEMail, zipDB } from './sendMail'

/** What the support rows put into the message; its writer goes on from there. */
export const untouched = (): string => `${Lang.trans('Issue:')} `

/** Support reads English, whatever language the user chose from. */
const forSupport = (message: string): string =>
  (message.startsWith(untouched()) ? `Issue: ${message.slice(untouched().length)}` : message)

export const severities = () =>
  phraseOptions(['Emergency', 'Critical', 'Non-Critical', 'Assistance / Information', 'Feature Request'])
/** Those of the people who call back. */
export const languages = ['English', 'Español']

/**
 * The value keeps the English phrase and only the label is translated, so support reads 'within 30
 * Minutes' whatever the user saw.
 */
const within = (phrase: Phrase, numbers: number[]): Option[] =>
  numbers.map((number) => ({ value: fill(phrase, number), label: fill(Lang.trans(phrase), number) }))
export const callTimes = (): Option[] => [
  ...phraseOptions(['Soon as Possible']),
  ...within('within {} Minutes', [15, 30, 45]),
  ...phraseOptions(['within 1 Hour']),
  ...within('within {} Hours', [2, 3, 4, 5, 6, 7, 8]),
]

/**
 * The defaults for severity and time have to equal values from severities() and callTimes(), or
 * the select fields would have no matching option.
 */
const empty = {
  isOpen: false, mode: 'free' as NonNullable<MailRequest['mode']>, title: '', from: '', to: '', subject: '',
  message: '', phone: '', language: languages[0], severity: 'Non-Critical', time: 'within 30 Minutes',
}

const userTag = (): string => `${GetSetting('username')}_${GetSetting('cAccountId')}`

const ZIP_PATIENCE = 120_000

const missing = (text: string): Refusal => new Refusal(text, Lang.trans('Missing Info'))

/** The one place where a user writes an e-mail. */
export function createMailForm() {
  // The spread matters: a Solid store writes into the object it is given, so typing would
  // otherwise change the defaults that close puts back.
  const [form, setForm] = createStore({ ...empty })
  const { save } = createRequests()
  const isWritten = (): boolean => form.isOpen && !['', untouched()].includes(form.message)
  // A form that is shut, empty or still at the bare prompt does not count as unsaved.
  const keeper = keepWork({
    owner: 'eMail',
    isUnsaved: isWritten,
    // The copy includes isOpen, so putting it back also opens the sheet.
    onScreen: () => ({ ...form }),
    show: (copy) => setForm(copy),
  })

  // Only free mail takes the caller's subject; the other modes name the user, as in demo_5001.
  const subjects = {
    free: (subject: string) => subject,
    callBack: () => `Support call back request from: ${userTag()}`,
    database: () => `${appName} Database Copy: ${userTag()}`,
  }

  async function createEmail(
    { to = '', subject = '', body = '', title = Lang.trans('New e-Mail'), mode = 'free' }: MailRequest = {},
  ): Promise<void> {
    if (!(await checkLoginCredentials())) return
    // setForm merges, so the defaults go first to clear what an earlier mail left, such as its
    // severity.
    setForm({
      ...empty, isOpen: true, mode, title, to, message: body, subject: subjects[mode](subject),
      from: GetSetting('FromEMail') || `${userTag()}@${config.mailDomain}`,
      phone: GetSetting('phoneeMail'), language: GetSetting('languageeMail') || empty.language,
    })
  }

  /** Whom to call, how urgently, and in which language. */
  async function callBackRequest(): Promise<string> {
    const { phone, language, severity, time, message } = form
    // Saved before the request goes out, so the number is offered again even if sending fails.
    await Promise.all([SaveSetting('phoneeMail', phone), SaveSetting('languageeMail', language)])
    return [
      `Company: ${GetSetting('Company')} (${GetSetting('cAccountId')})`, `Name: ${GetSetting('SalesRepName')}`,
      `Login: ${GetSetting('username')}`, `Phone: ${phone}`, `Severity: ${severity}`, `Time: ${time}`,
      `Language: ${language}`, forSupport(message),
    ].join('\r')
  }

  const close = (): void => setForm({ ...empty })

  /** Unlike Cancel, a step back is easily made by mistake. */
  async function stepBack(): Promise<void> {
    if (!isWritten() || (await confirm('final', Lang.trans('Warning'), Lang.trans('drop_mail')))) close()
  }

  async function send(): Promise<void> {
    const { mode, from, subject, message, phone } = form
    // Keyboards put a blank behind an address that they complete.
    const to = form.to.replace(/\s/g, '')
    if (!isValidEmail(to)) throw missing(Lang.trans('Please enter a valid email!'))
    if (mode === 'callBack' && !phone.trim()) throw missing(Lang.trans('Please enter a phone number!'))
    if (message === untouched()) throw missing(Lang.trans('Please enter a brief message describing issue!'))
    // The login may have ended while the user wrote.
    if (!(await checkLoginCredentials())) return
    // A message that begins with the translated prompt gets the English 'Issue: ' in its place;
    // one that begins otherwise is sent as written.
    const mail: Mail = { to, from, subject, body: mode === 'callBack' ? await callBackRequest() : forSupport(message) }
    const copy = mode === 'database' &&
      (await save(zipDB, undefined, { message: Lang.trans('Compressing'), timeout: ZIP_PATIENCE }))
    // Outside database mode copy is false and the mail goes alone, with 30 000 ms for the request
    // and 60 000 ms for the wait around it.
    const [post, patience] = copy ? [() => eMailDatabase(mail, copy), FILE_PATIENCE] : [() => sendEMail(mail), PATIENCE]
    // The request itself ends first, and says why.
    await keeper.inTurn(() => save(post, close, { message: Lang.trans('Sending'), timeout: 2 * patience }))
    // At once, or a page that closes now would bring it back to be sent again.
    await keeper.keep()
    // Reached only after a successful post, when the form is already empty.
    await inform(Lang.trans('gen_msg_97'))
  }

  async function pickAddress(): Promise<void> {
    const to = await addEmailContact(form.to)
    if (to) setForm({ to })
  }

  return { form, setForm, createEmail, send, close, stepBack, pickAddress, keep: keeper.keep, resume: keeper.reopen }
}

export type MailForm = ReturnType<typeof createMailForm>
