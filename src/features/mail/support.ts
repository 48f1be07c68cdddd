/*
 * Offers the ways to reach support and opens the mail form for the one chosen. Each tool carries
 * its own mail request, which writeToSupport completes with the support address and the prompt.
 */
import { config } from '../../config'
import { device } from '../../framework/environment'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { confirm, type IconName } from '../../ui'
import { untouched } from './mailForm'
import type { MailRequest } from './screens'

interface SupportTool {
  icon: IconName
  label: string
  explanation: string
  isShown: boolean
  mail: MailRequest
}

/** What a user can ask of the support desk. */
export const supportTools = (): SupportTool[] => {
  const tools: SupportTool[] = [
    {
      icon: 'database', label: Lang.trans('e-Mail: Database'),
      explanation: Lang.trans('eMail support a copy of database.'), isShown: device.platform === 'ios',
      mail: { title: Lang.trans('e-Mail Database'), mode: 'database' },
    },
    {
      icon: 'phone', label: Lang.trans('e-Mail: Request support call back.'), isShown: true,
      explanation: Lang.trans('Send email to support requesting a call back.'),
      mail: { title: Lang.trans('Request call back'), mode: 'callBack' },
    },
  ]
  // The copy of the database is offered on iOS only, the call back on every platform.
  return tools.filter(({ isShown }) => isShown)
}

/** Hours behind UTC, the whole year. */
const DESK_OFFSET = 5
const OPENS = 8
const CLOSES = 20

export function isDeskOpen(now: Date): boolean {
  // Shifting the time and then reading its UTC hour ignores the device's own time zone: 00:59 UTC
  // becomes 19, still open.
  const hour = new Date(now.getTime() - DESK_OFFSET * 3_600_000).getUTCHours()
  return hour >= OPENS && hour < CLOSES
}

export async function writeToSupport({ mail }: SupportTool): Promise<void> {
  const question = Lang.trans(
    'Please note live support is only available between the hours of 8AM to 8PM Eastern Time.  Continue?',
  )
  if (!isDeskOpen(new Date()) && !(await confirm('harmless', Lang.trans('Info'), question))) return
  // The tool's request is spread last and would win over the address and prompt; both tools set
  // only title and mode.
  await (await load('eMail')).createEmail({ to: config.support.email, body: untouched(), ...mail })
}
