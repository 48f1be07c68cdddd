/*
 * Draws the card of a store visit, with tabs for activities, information, notes and, where they
 * are in use, tasks. The visit model holds the rows, the customer and the visit itself; the views
 * read from it and send presses back to it. The card keeps the chosen tab, and reads the tasks or
 * notes again when their tab is chosen or the card is shown. While the card is lent to another
 * visit, its record keeps what is needed to put the tab, the visit and the tasks back.
 */
import { createSignal, Match, Show, Switch, type JSX } from 'solid-js'
import { formatTime } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import type { VisitOfKind } from '../../database/models'
import { isQEL } from '../../framework/environment'
import { load } from '../../framework/zorRovo'
import { Lang, withColon } from '../../lang/lang'
import { Button, FormGroup, Icon, List, ListRow, Page, Segmented } from '../../ui'
import { StatusMark } from '../activities/StatusMark'
import { elapsedTime } from '../clock/timeData'
import { Fields } from '../customers/Fields'
import type { Activity } from './activity'
import { hasSigned, rowKinds } from './rowKinds'
import { rowType, timeStatus } from './rowTypes'
import type { VisitScreen } from './screens'
import { storeFields, visitFields } from './visitInfo'
import { createVisit, type VisitModel } from './visitModel'
import { createVisitTasks } from './visitTasks'
import './visits.css'

type Tab = 'activities' | 'info' | 'notes' | 'tasks'

/** Start, end and length of a time entry. */
function timesOf({ cActivityTypeId, insertDateTime: start, modifyDateTime: end }: Activity): string {
  // An empty text makes the Show around it draw nothing, so rows of other types and entries not
  // yet started get no line of times.
  if (cActivityTypeId !== rowType.time || !start) return ''
  // An entry that still runs has no end and shows its start alone; the total needs both times.
  const begun = `${Lang.label('Start')} ${formatTime(start)}`
  return end
    ? `${begun}   ${Lang.label('End')} ${formatTime(end)}   ${Lang.label('Total')} ${elapsedTime(start, end)}`
    : begun
}

/**
 * A time entry goes from chosen to running, and the button follows: START for the first, END for
 * the second. A row with any other status matches neither and gets no button. The row is read
 * through props inside the JSX, so the button changes when the status does.
 */
function TimeButton(props: { row: Activity; model: VisitModel }): JSX.Element {
  const { start, end } = props.model.times
  return (
    <Switch>
      <Match when={props.row.cActivityStatusId === timeStatus.chosen}>
        <Button look="confirm" onPress={() => start(props.row)}>{Lang.trans('START')}</Button>
      </Match>
      <Match when={props.row.cActivityStatusId === timeStatus.running}>
        <Button look="danger" onPress={() => end(props.row)}>{Lang.trans('END')}</Button>
      </Match>
    </Switch>
  )
}

/**
 * The button for a signed file stands beside the ListRow, not in it, so that pressing it is not
 * also a press on the row. Both go through model.tap; the button adds a callback that calls
 * showSigned for the row.
 */
function Activities({ model }: { model: VisitModel }): JSX.Element {
  return (
    <>
      <h2 class="storeName">{model.state.customer?.name}</h2>
      <List id="activityList" each={model.rows()} empty={Lang.trans('gen_msg_60')}>
        {(row) => (
          <div class="activityRow">
            <ListRow onPress={() => model.tap(row)}>
              <Icon name={rowKinds[row.cActivityTypeId].icon} size={22} />
              <span class="activityName">
                {row.name}
                <Show when={timesOf(row)}>{(times) => <small>{times()}</small>}</Show>
              </span>
              <StatusMark status={row.cActivityStatusId} isRequired={row.required === 1} />
            </ListRow>
            <Show when={hasSigned(row)}>
              <span class="signedFile">
                <Button
                  icon="document"
                  label={`${withColon('PDF')} ${row.name}`}
                  onPress={() => model.tap(row, (visit) => visit.showSigned(row))}
                />
              </span>
            </Show>
            <TimeButton row={row} model={model} />
          </div>
        )}
      </List>
    </>
  )
}

/**
 * The fields of the visit are there even while no customer is loaded; those of the store and its
 * notes wait for one. A customer without notes gets no empty group.
 */
const Info = ({ model }: { model: VisitModel }): JSX.Element => (
  <div class="stack">
    <Fields fields={visitFields(model.rows(), model.state.visit)} />
    <Show when={model.state.customer}>
      {(customer) => (
        <>
          <Fields fields={storeFields(customer())} />
          <Show when={customer().notes}>
            {(notes) => (
              <FormGroup title={Lang.trans('Notes')}>
                <p class="field detail"><b>{String(notes())}</b></p>
              </FormGroup>
            )}
          </Show>
        </>
      )}
    </Show>
  </div>
)

/** START says since when the visit runs; after END it begins the next one. */
function VisitButtons({ model }: { model: VisitModel }): JSX.Element {
  // These are functions and not values, so that the buttons follow the state: Solid runs the
  // component once, and a value read here would stay as it was.
  const visit = () => model.state.visit
  const startTime = () => visit() && formatTime(visit()!.startDateTime)
  // While the visit runs there is no endDateTime, so this is falsy and END shows no time.
  const endTime = () => visit()?.endDateTime && formatTime(visit()!.endDateTime)
  /** With a time it says what was, and no more what to do. */
  function startText(): string {
    // The end is asked first, because an ended visit has a start time as well and would otherwise
    // read as running. No visit gives START, a running one the word for its start in capitals, an
    // ended one START NEW.
    if (endTime()) return Lang.trans('START NEW')
    return startTime() ? Lang.trans('Start').toUpperCase() : Lang.trans('START')
  }
  return (
    <div class="visitButtons">
      <Button id="btnStartVisit" look="confirm" disabled={model.isOpen()} onPress={model.startVisit}>
        {startText()}<Show when={startTime()}><small>{startTime()}</small></Show>
      </Button>
      <Button id="btnEndVisit" look="danger" disabled={!model.isOpen()} onPress={model.endVisit}>
        {Lang.trans('END')}<Show when={endTime()}><small>{endTime()}</small></Show>
      </Button>
    </div>
  )
}

function VisitView({ model, tasks, NotesList, chooseTab, tab }: {
  model: VisitModel
  tasks: ReturnType<typeof createVisitTasks>
  NotesList: () => JSX.Element
  tab: () => Tab
  chooseTab: (tab: Tab) => unknown
}): JSX.Element {
  // Three conditions have to hold together: the environment, the setting that syncs tasks, and no
  // setting that hides the tab. Otherwise the tab is left out of the list.
  const hasTasks = (): boolean => isQEL && iZOR.syncTasks() && !iZOR.hideCallTasksTab()
  const tabs = (): { value: Tab; label: string }[] => [
    { value: 'activities', label: Lang.trans('Activities') },
    { value: 'info', label: Lang.trans('info_tab') },
    { value: 'notes', label: Lang.trans('Notes') },
    ...(hasTasks()
      ? [{ value: 'tasks' as const, label: Lang.trans(iZOR.isTaskAgenda() ? 'Call Agendas' : 'Tasks') }]
      : []),
  ]
  const newNote = async (): Promise<void> => (await load('Notes')).newNote()
  // The info tab has no entry, hence Partial, and the optional call below then leaves the bottom
  // of the page empty.
  const bars: Partial<Record<Tab, () => JSX.Element>> = {
    activities: () => <VisitButtons model={model} />,
    tasks: tasks.bar,
    notes: () => <Button look="action" onPress={newNote}>{Lang.trans('New_Note')}</Button>,
  }
  return (
    <Page
      top={
        <Segmented
          id="visitTabs"
          label={Lang.trans('Activity')}
          options={tabs()}
          value={tab()}
          onChange={(value) => chooseTab(value as Tab)}
        />
      }
      bottom={bars[tab()]?.()}>
      <Switch>
        <Match when={tab() === 'activities'}><Activities model={model} /></Match>
        <Match when={tab() === 'info'}><Info model={model} /></Match>
        <Match when={tab() === 'notes'}><NotesList /></Match>
        <Match when={tab() === 'tasks'}>{tasks.top()}{tasks.view()}</Match>
      </Switch>
    </Page>
  )
}

/**
 * Notes is loaded before the card exists, because the view needs NotesList as soon as it is drawn.
 * The tasks are built on the same visit model, so both speak of one customer.
 */
export async function frmActivity(): Promise<VisitScreen> {
  const { NotesList, showNotes } = await load('Notes')
  const model = createVisit()
  const tasks = createVisitTasks(model)
  const [tab, setTab] = createSignal<Tab>('activities')
  /** Also whenever the user comes back: a task may have been changed, and notes may be somebody else's by then. */
  function readTab(): unknown {
    // The result is handed back so that a caller can wait for the reading. Notes need a loaded
    // customer, as the account number is taken from it unchecked; the activities and info tabs
    // read nothing here.
    if (tab() === 'tasks') return tasks.read()
    if (tab() === 'notes') return showNotes(model.state.customer!.cAccountId)
  }
  function chooseTab(next: Tab): unknown {
    // The tab is set first, because readTab looks at the signal to know what to read.
    setTab(next)
    return readTab()
  }
  return {
    id: 'Activity',
    view: () => <VisitView model={model} tasks={tasks} NotesList={NotesList} tab={tab} chooseTab={chooseTab} />,
    of: model.whose,
    onShow() {
      // The model is activated before the tab is read, since the tab may depend on the customer in
      // it.
      model.activate()
      return readTab()
    },
    record: {
      whose: model.whose,
      lend() {
        // Tab, visit and tasks are all taken at the moment of lending, not when they are given
        // back. If notes were shown, the returned function goes back to notes, even though opening
        // another visit has set the tab to activities meanwhile.
        const [shownTab, restore] = [tab(), [model.lend(), tasks.lend()]]
        return () => {
          setTab(shownTab)
          for (const showAgain of restore) showAgain()
        }
      },
    },
    initActivity: model.opens((visit: VisitOfKind, leadBack: () => void) => {
      // The reset is part of the callback given to model.opens, so a call that is not let through
      // leaves the tab and the tasks of the visit in hand alone.
      setTab('activities')
      tasks.begin()
      return model.initActivity(visit, leadBack)
    }, { comesBack: model.comesBack }),
    returnTo: model.returnTo,
    returnFromDocument: model.returnFromDocument,
    resumeVisit: model.resumeVisit,
  }
}
