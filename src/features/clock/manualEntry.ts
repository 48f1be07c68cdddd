/*
 * Holds the form for a span of work entered afterwards, from opening to storing. Opening lays out
 * an empty form, typing marks it as touched, and from then until it closes it counts as unsaved
 * work that can be shown again after a restart. Storing checks the form, saves through the same
 * command as the clock and then refreshes the shared clock.
 */
import { createStore } from 'solid-js/store'
import { stampOf } from '../../database/iZOR'
import type { General } from '../../database/models'
import { handleRequest } from '../../framework/commands'
import { fill } from '../../framework/values'
import { Lang, type Phrase } from '../../lang/lang'
import { keepWork } from '../../shell/keptWork'
import { createRequests, tell } from '../../ui'
import { clock } from './clock'
import { timeGroup } from './timeData'

/** What most entries are for, where the company has it. */
const USUAL_TYPE = 12
/**
 * Copied for each use: the store merges typed values into the object it holds, and would otherwise
 * change this one.
 */
const emptyForm = { timeTask: 0, day: '', startTime: '08:00', endTime: '' }
type TimeForm = typeof emptyForm

/**
 * The order decides which missing field is named first. Both 0 and an empty text count as missing.
 */
const required: [field: keyof TimeForm, name: Phrase][] = [
  ['timeTask', 'time task'], ['day', 'day'], ['startTime', 'start time'], ['endTime', 'end time'],
]

/** What keeps an entry from being stored, if anything does. */
export function entryProblem(form: TimeForm): string | undefined {
  const missing = required.find(([field]) => !form[field])
  if (missing) return fill(Lang.trans('The {} field is required.'), Lang.trans(missing[1]))
  if (form.startTime === form.endTime) return Lang.trans('There is not a difference between start time and end time.')
}

/** A span of work that is written down after the fact. */
export function createManualEntry() {
  const [state, setState] = createStore({
    isOpen: false, isTouched: false, form: { ...emptyForm }, types: [] as General[],
  })
  const { ask, save } = createRequests()
  const { inTurn, keep, reopen } = keepWork({
    owner: 'TimesheetLog',
    // A closed form is never unsaved, whether it was stored or given up, so closing needn't reset
    // the touched mark.
    isUnsaved: () => state.isOpen && state.isTouched,
    onScreen: () => ({ ...state }),
    show: (copy) => setState(copy),
  })

  const close = (): void => setState({ isOpen: false })

  async function enterTime(): Promise<void> {
    const types = await ask(() => handleRequest('getEmployeeTimeType', { group: timeGroup.manual }))
    // The usual kind is preselected if the office offers it; otherwise 0 makes the user choose.
    const timeTask = types.some(({ Id }) => Id === USUAL_TYPE) ? USUAL_TYPE : 0
    setState({ isOpen: true, isTouched: false, form: { ...emptyForm, timeTask }, types })
  }

  function enter(values: Partial<TimeForm>): void {
    setState({ isTouched: true })
    setState('form', values)
  }

  async function store(): Promise<void> {
    // Typing changes this form in place, while opening the next entry puts a new object there.
    // Comparing the two after saving thus tells whether the same entry is still on the screen.
    const { form } = state
    const { timeTask, day, startTime, endTime } = form
    const problem = entryProblem(form)
    if (problem) return tell(Lang.trans('Error'), problem)
    // Day and time without a zone, such as '2026-12-22T09:00', are read as the device's local
    // time.
    const stampAt = (time: string): string => stampOf(new Date(`${day}T${time}`))
    const entry = { cEmployeeTimeTypeId: timeTask, CheckInDate: stampAt(startTime), CheckOutDate: stampAt(endTime) }
    await save(() => inTurn(() => handleRequest('saveEmployeeTime', entry)), () => {
      // A late answer must not take the next entry from the screen.
      if (form === state.form) close()
    })
    await clock.refresh()
  }

  return { state, enterTime, enter, store, close, keep, resume: reopen }
}
