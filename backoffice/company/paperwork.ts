/*
 * Builds the messages, chat, tasks and audits of the sample company. Tasks are made first, and
 * their notes, details and questions are derived from them, so that the ids agree. The short lists
 * get their ids from their order, and the tasks refer to those numbers directly.
 */
import { day, dice, numbered, workday, type Account, type Rows } from './rows'
import { ADVERTISING_QUESTION, SHELF_QUESTION } from './surveys'

const DEMO = 1
/**
 * The place in the list is the id: 'Audit' is the third task type, which is the 3 that audited
 * tasks carry. New names belong at the end.
 */
const names = (...list: string[]) => list.map((name, index) => [index + 1, name, 1])

/**
 * Above 10,000 customers the first 5000 get a task each; otherwise about 6 percent of the first
 * 400 do, some 24 tasks.
 */
const [LARGE, TASKS_OF_LARGE] = [10_000, 5000]
/** The first tasks come from audits. */
const AUDITED = 6
/**
 * Shared by the audit question, the task question and the task details, so that all three show the
 * same text.
 */
const question = 'Why is the shelf not clean?'

const jobs = [
  'Bring new shelf labels', 'Collect the empty display', 'Check the cooler', 'Clear up the last invoice',
  'Show the winter range', 'Replace damaged goods',
]

function makeTasks(customers: Account[], rep: Account, manager: Account): Rows {
  // A seed of its own keeps the tasks the same when other fillers draw more or fewer numbers.
  const { pick, choose, some } = dice(101)
  const concerned = customers.length > LARGE ? customers.slice(0, TASKS_OF_LARGE) : some(customers.slice(0, 400), 0.06)
  // The draws happen in the order of the properties, so moving one changes the values of all tasks
  // after it. Tasks start 1 to 20 days ago, never before their insert date of 20 days ago. Names
  // of customer and people are copied in beside their ids.
  const tasks = concerned.map((customer, index) => ({
    cTaskId: index + 1, cTaskPriorityId: pick([1, 2, 2, 3]), cTaskStatusId: pick([1, 1, 2, 4]),
    cTaskTypeId: index < AUDITED ? 3 : pick([1, 2]), cTaskCategoryId: 1,
    cTaskNo: `T-${1001 + index}`, name: jobs[index % jobs.length],
    createdBy: manager.cContactId, assignedTo: rep.cContactId, managerId: manager.cContactId,
    taskDateTime: workday(choose(1, 20)), dueDateTime: workday(-choose(1, 14)),
    note: 'Please tell me when it is done.', active: 1, insertDateTime: workday(20),
    cAccountId: customer.cAccountId, accountName: customer.name,
    createdByName: manager.name, assignedToName: rep.name, managerName: manager.name, lastVisit: customer.lastVisit,
  }))
  // The first six tasks are of the audit type, and each gets one detail row pointing to question
  // 1, whose id, code and text are repeated there.
  return {
    cTask: tasks,
    cTaskNote: numbered(tasks.slice(0, 6).map(({ cTaskId, createdBy, createdByName }) =>
      [cTaskId, workday(1), 'Has time until the end of the week.', createdBy, createdByName, 1])),
    cTaskDetail: tasks.slice(0, AUDITED).map(({ cTaskId }, index) => ({
      cTaskDetailId: index + 1, cTaskId, refId: 1, cTaskQuestionId: 1, name: 'Milk shelf', questionName: question,
      questionCode: 'Q1', active: 1,
    })),
    cTaskQuestion: [{ cTaskQuestionId: 1, refId: 1, code: 'Q1', name: question, active: 1, cUserDBId: 1 }],
    cTaskAnswer: ['Not cleaned', 'Leaking goods'].map((name, index) => ({
      cTaskAnswerId: index + 1, cTaskQuestionId: 1, refId: index + 1, code: `A${index + 1}`, name, active: 1,
      cUserDBId: 1,
    })),
    cTaskStatus: names('New', 'In progress', 'Completed', 'Waiting', 'Cancelled'),
    cTaskPriority: names('High', 'Normal', 'Low'),
    cTaskType: names('Visit', 'To-do', 'Audit'),
    cTaskCategory: names('General'),
  }
}

const messages = {
  range: 'The winter range is <b>in stock</b>.\r\nSamples are ready at the warehouse from Monday.',
  holidays: 'No deliveries on public holidays. Please tell your customers in good time.',
}

/**
 * Ids follow the order here, from 1 for '=' to 7 for 'A%'.
 */
const operators = [
  ['=', 'equals'], ['<>', 'differs from'], ['>', 'greater than'], ['<', 'less than'], ['>=', 'at least'],
  ['<=', 'at most'], ['A%', 'starts with'],
]

/** Everything written: messages, tasks and audits. */
export const paperworkRows = (customers: Account[], rep: Account, manager: Account): Rows => ({
  ...makeTasks(customers, rep, manager),
  cMessage: [
    [1, 1, 'Winter range', messages.range, day(5), day(-30), 1],
    [2, 1, 'Delivery dates over the holidays', messages.holidays, day(2), day(-20), 1],
  ],
  cChatContact: [[1, manager.name, 1, 2, 'manager', 'office', 0, DEMO]],
  cChatLog: [[1, 1, 'manager', 'Good morning! Call me when you are on the road.', workday(1), DEMO]],

  cAudit: names('Shelf hygiene', 'Cold chain'),
  cAuditQuestion: [[1, question, 1, 1, 'Q1', 1], [2, 'Why is the cooler too warm?', 1, 2, 'Q2', 1]],
  cAuditAnswer: [
    [1, 'Not cleaned', 1, 1, 'A1'], [2, 'Leaking goods', 1, 1, 'A2'],
    [3, 'Door left open', 1, 2, 'A3'], [4, 'Out of order', 1, 2, 'A4'],
  ],
  // Whatever advertising is in place is looked at.
  cActivityDetailAuditXref: [[1, SHELF_QUESTION, 1, '0', 1, 1], [2, ADVERTISING_QUESTION, 1, '', 2, 1]],
  cOperator: operators.map(([code, name], index) => ({ cOperatorId: index + 1, code, name, active: 1 })),
})
