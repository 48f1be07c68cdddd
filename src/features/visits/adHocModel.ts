import { createStore } from 'solid-js/store'
import { iZOR } from '../../database/iZOR'
import { handleRequest } from '../../framework/commands'
import { load, ZORRovo } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { createRequests } from '../../ui'
import type { AdHocEntry } from '../activities/adHocData'
import type { OpenActivity } from '../activities/openActivity'
import { chainOf } from '../customers/inHand'
import type { AdHocScreen } from './screens'

const newResult = {
  cActivityResultId: 0,
  cImpActivityResultId: 0,
  miscId: 0,
  startDateTime: '',
  endDateTime: '',
  modifyDateTime: '',
  insertDateTime: '',
  SyncFlag: 1,
}

/** What is stored of an entry; the rest is only listed. */
const resultOf = ({ name: _name, answers: _answers, cAccountId: _store, ...result }: AdHocEntry) => result

/** Where an entry stands in the list: under its own first letter, as it was written. */
export const letterOf = ({ name }: Pick<AdHocEntry, 'name'>): string => [...name][0] ?? ' '

export const byLetter = <Entry extends Pick<AdHocEntry, 'name'>>(entries: Entry[]): Entry[] =>
  entries.toSorted((a, b) => letterOf(a).localeCompare(letterOf(b)) || a.name.localeCompare(b.name))

/** A survey that is answered once for each thing found: what was answered so far, here and at earlier visits. */
export function createAdHoc() {
  const [list, setList] = createStore({ entries: [] as AdHocEntry[], isReadOnly: false })
  const { ask } = createRequests()
  let survey: OpenActivity

  async function read(): Promise<void> {
    const { cActivityId, cAccountId } = survey.activity
    // The stores of a chain share their answers.
    const chainId = iZOR.isTulk() ? 0 : await chainOf(cAccountId)
    const entries = await handleRequest('getActivityAdHock', { cActivityId, cAccountId, chainId })
    setList({ entries: byLetter(entries), isReadOnly: survey.isReadOnly })
  }
  const show = (): void => main().switchCards(ZORRovo.ActivityAdHoc, survey.activity.name)

  async function open(entry?: AdHocEntry): Promise<void> {
    const result = entry ? resultOf(entry) : newResult
    const screen = await load('ActivityDetail')
    if (main().ui.currentCard !== ZORRovo.ActivityAdHoc) return
    // What another store of the chain answered is that store's, and what was sent can't be changed any more.
    const isToChange = !entry || (entry.cAccountId === survey.activity.cAccountId && entry.SyncFlag !== 0)
    const startDateTime = result.startDateTime || survey.activity.startDateTime
    await screen.initActivityDetail(
      {
        ...survey, activity: { ...survey.activity, ...result, startDateTime },
        title: entry?.name ?? Lang.trans('New_Product'), isReadOnly: survey.isReadOnly || !isToChange,
      },
      async () => {
        show()
        await ask(read)
      },
    )
  }

  const initActivityAdHoc: AdHocScreen['initActivityAdHoc'] = async (opened, goBack) => {
    survey = opened
    await ask(read)
    main().showBackButton(Lang.trans('Activities'), goBack)
    show()
  }
  return { list, open, initActivityAdHoc }
}

export type AdHocModel = ReturnType<typeof createAdHoc>
