/*
 * Builds the time sheet card with three tabs: the shift, a timed task and the log of entries. The
 * tabs read the shared clock, so a change made in one shows in the others and in the clock panel.
 * The card itself remembers just the chosen tab, which also decides on the bar at the bottom.
 * Opening the card and the start of a new day both lead back to the first tab with fresh data.
 */
import { createSignal, Match, Show, Switch, type JSX } from 'solid-js'
import type { TimeSheet } from '../../database/models'
import { isBOJ, isQEL } from '../../framework/environment'
import { onNewDay } from '../../framework/followToday'
import { reportProblem } from '../../framework/problems'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import {
  Button, ColumnList, Fact, FormGroup, optionsOf, Page, Segmented, SelectField, type Card, type Column,
} from '../../ui'
import { ClockButtons } from './ClockButtons'
import { clock } from './clock'

/**
 * The tab control hands back plain text that is cast to this type, so the values in the list of
 * tabs must be exactly these.
 */
type Tab = 'clock' | 'task' | 'log'

const columns = (): Column<TimeSheet>[] => [
  { heading: Lang.trans('Type'), cell: (entry) => entry.cEmployeeTimeType, width: '2fr', phone: 1, isStrong: true },
  { heading: Lang.trans('Start'), cell: (entry) => entry.CheckInDate, width: '13rem', phone: 2 },
  { heading: Lang.trans('End'), cell: (entry) => entry.CheckOutDate, width: '13rem', phone: 2, phoneText: '– {}' },
  { heading: Lang.trans('Total'), cell: (entry) => entry.total, width: '6rem', phone: 1, isAtEnd: true },
]

const Log = (): JSX.Element => (
  <ColumnList id="timeLog" each={clock.state.entries} columns={columns} empty={Lang.trans('no_rec_fnd')}>
    {(cells) => <div class="listRow">{cells}</div>}
  </ColumnList>
)

/**
 * While a task runs, its kind and start take the place of the selection, so a second one can't be
 * chosen. Without a shift the selection is locked.
 */
function TimedTask(): JSX.Element {
  const options = () => optionsOf(clock.state.types)
  return (
    <FormGroup title={clock.task() ? undefined : Lang.trans('gen_msg_81')}>
      <Show
        when={clock.task()}
        fallback={
          <SelectField
            id="timeTaskType"
            label={Lang.trans('Task')}
            options={options()}
            value={clock.state.chosen}
            disabled={!clock.shift()}
            onChange={(value) => clock.choose(Number(value))}
          />
        }>
        {(task) => (
          <>
            <Fact label={Lang.trans('Task')} value={task().cEmployeeTimeType} showsEmpty />
            <Fact label={Lang.trans('Time_Started')} value={task().CheckInDate} showsEmpty />
          </>
        )}
      </Show>
    </FormGroup>
  )
}

/**
 * Starting needs an open shift and a chosen kind. The clock sets the choice back to 0 when a task
 * or the shift ends, which locks the button until somebody chooses again.
 */
const TaskButton = (): JSX.Element => (
  <div class="clockBar">
    <Show
      when={clock.task()}
      fallback={
        <Button look="confirm" disabled={!clock.shift() || !clock.state.chosen} onPress={clock.startTask}>
          {Lang.trans('START')}
        </Button>
      }>
      <Button look="danger" onPress={clock.endTask}>
        {Lang.trans('END')}
      </Button>
    </Show>
  </div>
)

/**
 * The form for later entries is loaded on the first press, not with this card.
 */
const enterTime = async (): Promise<void> => (await load('TimesheetLog')).enterTime()

export function frmTimeSheet(): Card {
  const [tab, setTab] = createSignal<Tab>('clock')
  const tabs = [
    { value: 'clock', label: Lang.trans('Clock_In_Out') },
    { value: 'task', label: Lang.trans('Add_Task') },
    { value: 'log', label: Lang.trans('Log') },
  ]
  // The first tab has no entry here, because its buttons stand in the page itself; the lookup then
  // gives undefined and the page gets no bar.
  const bars: Partial<Record<Tab, () => JSX.Element>> = {
    task: TaskButton,
    log: () => (isQEL || isBOJ) && <Button look="action" onPress={enterTime}>{Lang.trans('New')}</Button>,
  }
  /** The log is what the last day ended with. */
  const begin = (): Promise<void> => {
    // The tab changes before the data is there, so yesterday's log is gone at once even if the
    // refresh takes long.
    setTab('clock')
    return clock.refresh()
  }
  // Nobody awaits this call, so a failed refresh has to be reported here. When the card is opened,
  // the promise goes back to the caller instead.
  onNewDay(() => void begin().catch(reportProblem))
  return {
    id: 'TimeSheet',
    // After a clock-out the log opens, where the ended shift can be seen. A clock-in passes no
    // callback and stays on this tab.
    view: () => (
      <Page
        top={
          <Segmented
            id="clockTabs"
            label={Lang.trans('mainTimeSheet')}
            options={tabs}
            value={tab()}
            onChange={(value) => setTab(value as Tab)}
          />
        }
        bottom={bars[tab()]?.()}>
        <Switch>
          <Match when={tab() === 'clock'}>
            <ClockButtons clockedOut={() => setTab('log')} />
          </Match>
          <Match when={tab() === 'task'}>
            <TimedTask />
          </Match>
          <Match when={tab() === 'log'}>
            <Log />
          </Match>
        </Switch>
      </Page>
    ),
    onShow: begin,
  }
}
