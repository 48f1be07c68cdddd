import { createStore } from 'solid-js/store'
import { GetSetting } from '../../database/settings'
import { createFollowToday } from '../../framework/followToday'
import { logError } from '../../framework/nativeMessages'
import { dayAfter, localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import { fetchOfficePhoto } from '../../shell/devices/officePhoto'
import { showFile } from '../../shell/fileViewer/showFile'
import { main } from '../../shell/main'
import { askingOffice, readList } from '../../sync/procedures'
import type { Row } from '../../sync/protocol'
import { createRequests, type Option } from '../../ui'
import { readPeople } from './office'

/** The lists of the report, by what the office is asked for and what a row leads to. */
export const levels = {
  accounts: { type: 0 },
  surveys: { type: 2, lines: 'surveyLines' },
  surveyLines: { type: 2 },
  photos: { type: 4 },
  racks: { type: 5, lines: 'rackLines' },
  rackLines: { type: 5 },
  commitments: { type: 6, lines: 'commitmentLines' },
  commitmentLines: { type: 6 },
} as const
export type Level = keyof typeof levels

interface OpenLevel {
  level: Level
  /** Whose records are listed; 0 for all accounts. */
  account: number | string
  rows: Row[]
}

/**
 * The user stands first until the list is here, and wherever it leaves them out: the field
 * shows whom the search is for.
 */
function withUser(people: Option[]): Option[] {
  const value = GetSetting('cContactId')
  const isListed = people.some((one) => String(one.value) === value)
  return isListed ? people : [{ value, label: GetSetting('username') }, ...people]
}

const firstForm = () => ({ rep: GetSetting('cContactId'), startDate: localDay(), endDate: localDay(), account: '' })

/** What the office holds of the visits that reached it. */
export function createCallSync() {
  const { ask } = createRequests()
  const [report, setReport] = createStore({
    isFormOpen: false,
    form: firstForm(),
    reps: [] as Option[],
    /** From the accounts to the list on show: the way back needs no request. */
    trail: [] as OpenLevel[],
  })
  const followToday = createFollowToday()
  let user = ''
  /** What the list on show was searched for, whatever the form says by now. */
  let found = firstForm()
  let leadBack = (): void => {}

  /** Nobody waits for it: the own visits can be searched meanwhile. Elsewhere nobody would know what has failed. */
  async function readReps(): Promise<void> {
    try {
      setReport({ reps: withUser(await readPeople()) })
    } catch (failure) {
      if (report.isFormOpen) throw failure
      logError(failure)
    }
  }

  async function read(level: Level, account: number | string, detail = 0, form = found): Promise<OpenLevel> {
    const { rep, startDate, endDate } = form
    const params = [
      levels[level].type, startDate, dayAfter(endDate, 1), rep || GetSetting('cContactId'), account, detail,
    ]
    const rows = await ask(() => readList('activityResultAll', 'spSearchActivityResultAll', params), askingOffice)
    return { level, account, rows }
  }

  /** Until the answer is there, the last rows stay. */
  async function find(): Promise<void> {
    setReport({ isFormOpen: false })
    const form = { ...report.form }
    const accounts = await read('accounts', form.account.trim() || 0, 0, form)
    found = form
    if (report.trail.length > 1) {
      main().clearBackButton()
      leadBack()
    }
    setReport({ trail: [accounts] })
  }

  async function goTo(level: Level, account: number | string, detail?: number): Promise<void> {
    const opened = await read(level, account, detail)
    setReport('trail', (trail) => [...trail, opened])
    main().showBackButton(Lang.trans('Back'), () => setReport('trail', (trail) => trail.slice(0, -1)))
  }

  async function showPhoto(cAccountId: number, { n, vd }: Row): Promise<void> {
    const wanted = { container: GetSetting('cAccountId'), cAccountId, nameFile: String(vd) }
    const photo = await ask(() => fetchOfficePhoto(wanted), askingOffice)
    await showFile(photo, String(n))
  }

  return {
    report,
    find,
    enter: (form: Partial<ReturnType<typeof firstForm>>): void => setReport('form', form),
    openForm: (isFormOpen: boolean): void => setReport({ isFormOpen }),
    reset: (): void => setReport({ form: firstForm() }),
    shown: (): OpenLevel | undefined => report.trail.at(-1),
    openRecords: (level: Level, { Id }: Row): Promise<void> => goTo(level, Number(Id)),
    /** What a row below the accounts leads to, if anything. */
    async openRow({ level, account }: OpenLevel, row: Row): Promise<void> {
      if (level === 'photos') return showPhoto(Number(account), row)
      const opened = levels[level]
      if ('lines' in opened) await goTo(opened.lines, account, Number(row.Id))
    },
    async activate(leadingBack: () => void): Promise<void> {
      leadBack = leadingBack
      const isOtherUser = user !== GetSetting('cContactId')
      user = GetSetting('cContactId')
      if (isOtherUser) setReport({ form: firstForm(), reps: withUser([]), trail: [] })
      setReport('form', ({ startDate, endDate }) => followToday({ startDate, endDate }))
      setReport('trail', (trail) => trail.slice(0, 1))
      main().showSecondButton(Lang.trans('Search'), () => setReport({ isFormOpen: true }))
      if (!report.trail.length) setReport({ isFormOpen: true })
      if (report.reps.length === 1) await readReps()
    },
  }
}

export type CallSyncModel = ReturnType<typeof createCallSync>
