import { accountKinds } from './accountKinds'
import { activityKinds } from './activityKinds'
import { documentKinds } from './documentKinds'
import { fileKinds } from './fileKinds'
import { taskKinds } from './taskKinds'
import type { UploadKind } from './uploadKind'

/** By the keys of their jobs, in the order in which they go up: what others refer to comes before them. */
export const kinds: Record<string, UploadKind> = {
  syncAccountStartTimes: accountKinds.visit,
  syncCallLog: accountKinds.callLog,
  syncGPSData: accountKinds.position,
  Order: documentKinds.order,
  ActivityRackXref: activityKinds.rackLink,
  syncContractNumber: fileKinds.contractNumber,
  ActivityResult: activityKinds.result,
  ActivityRecap: activityKinds.recap,
  syncEmployeeTime: accountKinds.workingTime,
  updateMessage: accountKinds.message,
  syncNote: accountKinds.note,
  syncFile: fileKinds.file,
  syncRoute: accountKinds.route,
  syncRouteXref: accountKinds.routeMember,
  syncChatContact: accountKinds.chatContact,
  importChatLog: accountKinds.chatMessage,
  syncPayment: documentKinds.payment,
  syncContractFileXref: fileKinds.contractFile,
  importCustomerTemplate: taskKinds.template,
  importTaskQuestion: taskKinds.question,
  importTaskAnswer: taskKinds.answer,
  importTask: taskKinds.task,
  importTaskNote: taskKinds.note,
  syncTaskFile: taskKinds.file,
  syncTaskFileXref: taskKinds.fileOfTask,
  syncTaskDetailFileXref: taskKinds.fileOfLine,
}

/** The kinds that this edition records. */
export const ownKinds = (): [key: string, kind: UploadKind][] =>
  Object.entries(kinds).filter(([, { isKept }]) => isKept?.() ?? true)
