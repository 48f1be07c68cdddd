import { iZOR, stampOf } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { setISO8601 } from '../../framework/utilities'
import { Lang } from '../../lang/lang'
import type { NewTask } from './screens'
import { makeTask, toUser, userId, type Task } from './task'

const EIGHT_WEEKS = 56

/** A new task as its user finds it: for the customer's representative, where the company has one, else for the user. */
export async function draftTask({ cTaskTypeId, name, customer }: NewTask): Promise<Task> {
  const rep = customer && isBOJ ? await handleRequest('getAccountRep', customer.cAccountId) : undefined
  const due = customer?.lastVisit ? setISO8601(customer.lastVisit) : new Date()
  due.setDate(due.getDate() + EIGHT_WEEKS)
  const now = iZOR.now()
  return makeTask({
    cTaskTypeId, name, cTaskNo: `${GetSetting('TaskPrefix')}-${Lang.trans('New')}`,
    createdBy: userId(), createdByName: GetSetting('SalesRepName'),
    ...(rep ? { assignedTo: rep.Id, assignedToName: rep.name } : toUser()),
    taskDateTime: now, insertDateTime: now, dueDateTime: stampOf(due),
    cAccountId: customer?.cAccountId ?? 0, accountName: customer?.name ?? '', lastVisit: customer?.lastVisit ?? '',
  })
}
