/*
 * Chooses the words that the task screens show, depending on whether the app keeps tasks, agendas
 * or projects. The words are functions rather than constants, so the settings and the language are
 * read at each call.
 */
import { iZOR } from '../../database/iZOR'
import { isLintorPM } from '../../framework/environment'
import { Lang } from '../../lang/lang'

const agenda = () => ({
  task: Lang.trans('Agenda'),
  summary: Lang.trans('Vendor'),
  description: Lang.trans('Agenda'),
  notes: Lang.trans('Follow_Ups'),
  newNote: Lang.trans('New Follow-Up'),
})
const usual = () => ({
  task: Lang.trans('Task'),
  summary: Lang.trans('task_summary'),
  description: Lang.trans('Description'),
  notes: Lang.trans('Notes'),
  newNote: Lang.trans('New Task Note'),
})

/** Some companies keep agendas, and others projects. */
export const taskWords = () => ({
  ...(iZOR.isTaskAgenda() ? agenda() : usual()),
  ...(isLintorPM
    ? { item: Lang.trans('Project'), created: Lang.trans('Start_Date'), due: Lang.trans('Completion Date') }
    : {
        item: Lang.trans(iZOR.isTaskAgenda() ? 'Agenda' : 'Task'),
        created: Lang.trans('Created'),
        due: Lang.trans('task_due'),
      }),
})

/**
 * Projects come before agendas here, so an app with both settings says 'New Project'.
 */
export const newTaskTitle = (): string =>
  Lang.trans(isLintorPM ? 'New Project' : iZOR.isTaskAgenda() ? 'New Agenda' : 'New Task')
