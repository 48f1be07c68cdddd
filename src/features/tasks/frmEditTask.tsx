/*
 * Draws the editor of one task: a form, the lines of its details and its notes, each on a tab,
 * with the buttons below. The task and its lines live in the shared `opened` state, while the
 * model holds the screen's own state, the rules and the actions. Typed text goes straight into the
 * task through `change`; choices, dates and buttons go through the model. What is shown or enabled
 * follows from `rules()`, which is asked again at each use, so the screen keeps up as the task
 * changes.
 */
import { Match, Show, Switch, type JSX } from 'solid-js'
import { formatDate, formatDateTime } from '../../database/formats'
import { iZOR } from '../../database/iZOR'
import { isLintorPM } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import {
  BtnDeleteToggle, Button, DateField, FormGroup, List, optionsOf, Page, Segmented, SelectField, TextArea,
  TextField,
} from '../../ui'
import { Fields } from '../customers/Fields'
import type { Field } from '../customers/customerFields'
import { change, opened } from './openTask'
import type { TaskEditor } from './screens'
import type { TaskLine } from './task'
import { createTaskEditor, type TaskEditorModel, type TaskTab } from './taskEditor'
import { lineRules, percentComplete } from './taskRules'
import { taskWords } from './taskWords'
import './tasks.css'

/** What only the office, or the task's own course, writes. */
function facts({ rules }: TaskEditorModel): Field[] {
  const {
    cAccountId,
    accountName,
    createdByName,
    insertDateTime,
    lastVisit,
    closedDateTime,
    miscText1,
    estimatedWorkTime,
    actualWorkTime,
  } = opened.task
  const { showsCustomer, showsCreation } = rules()
  // Work left is the estimate less the actual work: 8 and 3 give 5, and a task that overran goes
  // below 0. Without an estimate the text is empty, as there is nothing to subtract from.
  const known: [isShown: boolean, id: string, label: string, value: string][] = [
    [showsCustomer, 'taskCustomer', Lang.trans('Customer'), `${accountName} (${Lang.trans('Acct#')} ${cAccountId})`],
    [showsCreation, 'taskCreatedBy', Lang.trans('Created by'), createdByName],
    [showsCreation, 'taskCreated', taskWords().created, formatDate(insertDateTime, true)],
    [true, 'taskLastVisit', Lang.trans('Last_Call'), formatDate(lastVisit)],
    [true, 'taskCompleted', Lang.trans('Completed'), formatDate(closedDateTime, true)],
    [isLintorPM, 'taskTeam', Lang.trans('Sales Team'), miscText1],
    [isLintorPM, 'taskEstimated', Lang.trans('Estimated Work'), String(estimatedWorkTime || '')],
    [isLintorPM, 'taskActual', Lang.trans('Actual Work'), String(actualWorkTime || '')],
    [
      isLintorPM,
      'taskRemaining',
      Lang.trans('Remaining Work'),
      estimatedWorkTime ? String(estimatedWorkTime - actualWorkTime) : '',
    ],
    [isLintorPM, 'taskPercent', Lang.trans('% Complete'), percentComplete(opened.task)],
  ]
  // A fact needs both its flag and a text. Work left of 0 stays, since it is the text "0", whereas
  // an estimate or actual work of 0 was turned into an empty text above and drops out.
  return known.filter(([isShown, , , value]) => isShown && value).map(([, id, label, value]) => ({ id, label, value }))
}

function TaskForm({ model }: { model: TaskEditorModel }): JSX.Element {
  const { screen, rules } = model
  // The assignee is fixed only when both hold: the user is a manufacturer and the rules show the
  // task's customer.
  const isAssignable = (): boolean => !(iZOR.isManufacturer() && rules().showsCustomer)
  // The select fields give back text, so the numbers are restored before the model gets them. A
  // status is shown only for a task at the office, and a task agenda has neither priority nor
  // assignee.
  return (
    <div class="stack">
      <FormGroup>
        <TextField
          id="taskName"
          label={taskWords().summary}
          value={opened.task.name}
          onInput={(name) => change({ name })}
        />
        <Show when={rules().isAtOffice}>
          <SelectField
            id="taskStatus"
            label={Lang.trans('Status')}
            options={optionsOf(screen.statuses)}
            value={opened.task.cTaskStatusId}
            disabled={!rules().canChangeStatus}
            onChange={(value) => model.pickStatus(Number(value))}
          />
        </Show>
        <Show when={!iZOR.isTaskAgenda()}>
          <SelectField
            id="taskPriority"
            label={Lang.trans('Priority')}
            options={optionsOf(screen.priorities)}
            value={opened.task.cTaskPriorityId}
            onChange={(value) => model.pickPriority(Number(value))}
          />
          <SelectField
            id="taskAssignTo"
            label={Lang.trans('Assigned to')}
            options={optionsOf(model.assignees())}
            value={opened.task.assignedTo}
            disabled={!isAssignable()}
            onChange={(value) => model.assign(Number(value))}
          />
        </Show>
        <DateField
          id="taskDue"
          label={taskWords().due}
          value={model.dueDay()}
          onInput={model.setDue}
        />
      </FormGroup>
      <TextArea
        id="taskNote"
        label={taskWords().description}
        value={opened.task.note}
        disabled={!rules().canDescribe}
        onInput={(note) => change({ note })}
      />
      <Fields fields={facts(model)} />
    </div>
  )
}

function Line(props: { line: TaskLine; model: TaskEditorModel }): JSX.Element {
  // Only the model is taken out of the props. The line is read through `props` each time, because
  // Solid tracks such reads and a copy taken here would not follow a change.
  const { model } = props
  // What a line allows depends on the line itself and on whether the whole task is read-only.
  const can = () => lineRules(props.line, model.rules().isReadOnly)
  // The answer button needs a line number above 0, and shows the chosen answer in place of its
  // label once there is one. Photos that exist can be looked at even where none may be added;
  // without either, the camera is left out. Note and delete come and go together.
  return (
    <div class="taskLine">
      <div class="taskQuestion">
        <b>{props.line.name}</b>
        <span>{props.line.questionName}</span>
        <Show when={props.line.note}>
          <span>{Lang.label('NOTE')} {props.line.note}</span>
        </Show>
      </div>
      <div class="taskLineButtons">
        <Show when={props.line.cTaskDetailId > 0}>
          <Button
            look={props.line.cTaskAnswerId ? 'confirm' : 'action'}
            disabled={!can().canAnswer}
            onPress={() => model.answer(props.line)}>
            {props.line.answerName || Lang.trans('Answer')}
          </Button>
        </Show>
        <Show when={can().canAddPhotos || props.line.hasPhotos}>
          <Button
            icon="camera"
            label={Lang.trans('Photos')}
            badge={props.line.hasPhotos}
            onPress={() => model.showLinePhotos(props.line)}
          />
        </Show>
        <Show when={can().canChange}>
          <Button icon="compose" label={Lang.trans('Note')} onPress={() => model.writeLineNote(props.line)} />
          <BtnDeleteToggle of={props.line} onPress={() => model.removeLine(props.line)} />
        </Show>
      </div>
    </div>
  )
}

const Notes = ({ model }: { model: TaskEditorModel }): JSX.Element => (
  <List id="taskNotes" each={model.screen.notes} empty={Lang.trans('no_rec_fnd')}>
    {({ noteDate, createdByName, note }) => (
      <div class="listRow">
        <span class="taskNoteText">{note}</span>
        <span class="sub">
          <span>{formatDateTime(noteDate)}</span>
          <span>{createdByName}</span>
        </span>
      </div>
    )}
  </List>
)

/**
 * A new task has number 0 and can be saved even before anything is typed. A task with any other
 * number, also one below 0, counts as stored until a change marks it.
 */
const isStored = (): boolean => opened.task.cTaskId !== 0 && !opened.isChanged

function TaskButtons({ model }: { model: TaskEditorModel }): JSX.Element {
  const { rules } = model
  // With isLintorPM the start button reads OPEN and there is no END. Save turns into a disabled
  // "done" button while the task is stored, and comes back with the next change.
  return (
    <div class="taskButtons">
      <Show when={rules().showsPhotos}>
        <Button icon="camera" label={Lang.trans('Photos')} onPress={model.showTaskPhotos} />
      </Show>
      <Show when={rules().canDelete}>
        <BtnDeleteToggle of={opened.task} onPress={model.deleteTask} />
      </Show>
      <Show when={rules().isAtOffice}>
        <Button look="action" disabled={!rules().canStart} onPress={model.start}>
          {Lang.trans(isLintorPM ? 'OPEN' : 'START')}
        </Button>
        <Show when={!isLintorPM}>
          <Button look="action" disabled={!rules().canEnd} onPress={model.end}>
            {Lang.trans('END')}
          </Button>
        </Show>
      </Show>
      <Button look="confirm" isDone={isStored()} disabled={isStored()} onPress={model.saveTask}>
        {Lang.trans('Save')}
      </Button>
    </div>
  )
}

function EditTaskView({ model }: { model: TaskEditorModel }): JSX.Element {
  const { screen, rules } = model
  // The task's own tab is always there; the other two depend on the rules. With a single tab the
  // switch above the page is left out.
  const tabs = (): { value: TaskTab; label: string }[] => [
    { value: 'task', label: taskWords().task },
    ...(rules().showsDetails ? [{ value: 'details' as const, label: Lang.trans('Details') }] : []),
    ...(rules().showsNotes ? [{ value: 'notes' as const, label: taskWords().notes }] : []),
  ]
  // On the notes tab the task's buttons give way to one that adds a note, and a read-only task has
  // none there. Saving or deleting therefore means going back to another tab.
  return (
    <Page
      top={
        <Show when={tabs().length > 1}>
          <Segmented
            id="taskTabs"
            label={taskWords().task}
            options={tabs()}
            value={screen.tab}
            onChange={(tab) => model.chooseTab(tab as TaskTab)}
          />
        </Show>
      }
      bottom={
        <Show when={screen.tab === 'notes'} fallback={<TaskButtons model={model} />}>
          <Show when={!rules().isReadOnly}>
            <Button look="action" onPress={model.writeNote}>
              {Lang.trans('Add')}
            </Button>
          </Show>
        </Show>
      }>
      <Switch>
        <Match when={screen.tab === 'task'}>
          <TaskForm model={model} />
        </Match>
        <Match when={screen.tab === 'details'}>
          <List id="taskLines" each={opened.lines} empty={Lang.trans('no_rec_fnd')}>
            {(line) => <Line line={line} model={model} />}
          </List>
        </Match>
        <Match when={screen.tab === 'notes'}>
          <Notes model={model} />
        </Match>
      </Switch>
    </Page>
  )
}

export function frmEditTask(): TaskEditor {
  // One model per call, made before the view, so that the view and the functions returned below
  // work on the same state.
  const model = createTaskEditor()
  const { screen, record, openers, resume } = model
  // The view is a function, so nothing is drawn until it is called. The model's openers are spread
  // into the screen and become methods of its own; `resume` comes after them and would win over
  // one of the same name.
  return {
    id: 'EditTask', view: () => <EditTaskView model={model} />,
    // What is saved becomes a record of its own, and is the same task.
    of: () => screen.opening,
    record, ...openers, resume,
  }
}
