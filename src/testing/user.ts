import { createEffect, createRoot, untrack } from 'solid-js'
import { beforeEach } from 'vitest'
import { onProblem } from '../framework/problems'
import { showFailure } from '../ui'
import { answerMessage, message, type Answer } from '../ui/messageBox'
import { choose, listOnShow } from '../ui/optionList'
import { padOnShow } from '../ui/signature'

const patient = {
  /** To every question. */
  says: 'yes' as Answer,
  /** Into a question for a text; `null` leaves it unanswered. */
  types: '' as string | null,
  /** From a list: an option's name or number. What it doesn't hold closes it. */
  picks: undefined as string | number | undefined,
  /** On the pad; `undefined` closes it. */
  signs: 'data:signature' as string | undefined,
  /** Before every answer. */
  looksAt: (): unknown => undefined,
}

/**
 * Whoever sits before the screen in tests under Node: reads what the app tells and asks, and answers at once. A test
 * that imports it needs no more; each begins with a user who agrees.
 */
export const user = {
  ...patient,
  /** Every message and question. */
  read: [] as string[],
  /** What stood where the user looked. */
  saw: [] as unknown[],
  /** The names in each list, and which of them was marked in the last one. */
  offered: [] as string[][],
  marked: undefined as string | undefined,
}

const look = (): void => void user.saw.push(user.looksAt())

function answerQuestion({ text, kind }: NonNullable<ReturnType<typeof message>>): void {
  user.read.push(text)
  look()
  if (kind === 'alert') answerMessage('ok', null)
  else if (kind === 'confirm') answerMessage(user.says, null)
  else answerMessage(user.types === null ? 'cancel' : 'ok', user.types)
}

function pickFromList({ options, value }: NonNullable<ReturnType<typeof listOnShow>>): void {
  user.offered.push(options.map(({ name }) => name))
  user.marked = options.find(({ Id }) => value.includes(Id))?.name
  look()
  const picked = options.filter(({ Id, name }) => Id === user.picks || name === user.picks)
  choose(picked.length ? picked : undefined)
}

beforeEach(() => {
  Object.assign(user, patient, { read: [], saw: [], offered: [], marked: undefined })
  onProblem(showFailure)
})
createRoot(() => {
  createEffect(() => {
    const shown = message()
    if (shown) untrack(() => answerQuestion(shown))
  })
  createEffect(() => {
    const list = listOnShow()
    if (list) untrack(() => pickFromList(list))
  })
  createEffect(() => {
    const pad = padOnShow()
    if (pad) untrack(() => { look(); pad.close(user.signs) })
  })
})
