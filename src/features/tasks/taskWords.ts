import { iZOR } from '../../database/iZOR'
import { isLintorPM } from '../../framework/environment'
import { Lang } from '../../lang/lang'

const agenda = () => ({
  task: Lang.trans('Agenda'),
  summary: Lang.trans('Vendor'),
  description: Lang.trans('Agenda'),
  notes: Lang.trans('Follow_Ups'),
  newNote: 'New Follow-Up',
})
const usual = () => ({
  task: Lang.trans('Task'),
  summary: Lang.trans('Summary'),
  description: Lang.trans('Description'),
  notes: Lang.trans('Notes'),
  newNote: 'New Task Note',
})

/** Some companies keep agendas, and others projects. */
export const taskWords = () => ({
  ...(iZOR.isTaskAgenda() ? agenda() : usual()),
  ...(isLintorPM
    ? { item: 'Project', created: 'Start Date', due: 'Completion Date' }
    : {
        item: Lang.trans(iZOR.isTaskAgenda() ? 'Agenda' : 'Task'),
        created: Lang.trans('Created'),
        due: Lang.trans('DueDate'),
      }),
})

export const newTaskTitle = (): string => `${Lang.trans('New')} ${taskWords().item}`
