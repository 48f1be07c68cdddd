import { iZOR } from '../../database/iZOR'
import { GetSetting } from '../../database/settings'
import { handleRequest } from '../../framework/commands'
import { isBOJ } from '../../framework/environment'
import { setISO8601 } from '../../framework/utilities'
import { addDays, localDay } from '../../framework/values'
import { Lang } from '../../lang/lang'
import type { NewTask } from './screens'
import { dueOn, makeTask, toUser, userId, type Task } from './task'

const EIGHT_WEEKS = 56

/** Counted from the last visit; where that day has passed, from today: nobody could save it. */
function dueDay(lastVisit = ''): Date {
  const due = lastVisit ? addDays(EIGHT_WEEKS, setISO8601(lastVisit)) : undefined
  return due && due >= setISO8601(localDay()) ? due : addDays(EIGHT_WEEKS)
}

/** A new task as its user finds it: for the customer's representative, where the company has one, else for the user. */
export async function draftTask({ cTaskTypeId, name, customer }: NewTask): Promise<Task> {
  const rep = customer && isBOJ ? await handleRequest('getAccountRep', customer.cAccountId) : undefined
  const now = iZOR.now()
  return makeTask({
    cTaskTypeId, name, cTaskNo: `${GetSetting('TaskPrefix')}-${Lang.trans('New')}`,
    createdBy: userId(), createdByName: GetSetting('SalesRepName'),
    ...(rep ? { assignedTo: rep.Id, assignedToName: rep.name } : toUser()),
    taskDateTime: now, insertDateTime: now, dueDateTime: dueOn(localDay(dueDay(customer?.lastVisit))),
    cAccountId: customer?.cAccountId ?? 0, accountName: customer?.name ?? '', lastVisit: customer?.lastVisit ?? '',
  })
}
