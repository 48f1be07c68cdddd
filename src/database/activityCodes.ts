/** The group of the usual visits; every other one is a visit of its own kind. */
export const MAIN_VISIT = 1

/** What a visit records, by its `cActivityTypeId`. */
export const activityType = {
  note: 1, survey: 2, productScan: 3, optionalSurvey: 4, rackAuthorization: 5, commitment: 6,
  adHoc: 7, customScan: 8, contract: 9, rackScan: 10,
} as const

/** How far an activity has come. Only complete ones go to the office. */
export const activityStatus = {
  notStarted: 0, pending: 1, incomplete: 2, complete: 3,
  /** Of the audit edition: an earlier result, opened to be checked. */
  audit: 100,
} as const

export const isAudit = ({ cActivityStatusId }: { cActivityStatusId: number }): boolean =>
  cActivityStatusId === activityStatus.audit

/** The `SyncFlag` of a result. An ad hoc one that its user has removed goes to the office, and no list shows it. */
export const resultFlag = { sent: 0, waiting: 1, removed: 2 } as const

/** How a question is answered, by its `cActivityLegendTypeId`. */
export const questionType = {
  /** Where it has questions below it, a no rules them out. */
  yesNo: 1,
  /** Here a yes does. */
  noYes: 2,
  number: 3, decimal: 4, text: 5, photos: 6, comment: 7, signature: 8, option: 9, document: 10, information: 11,
  options: 12, film: 13,
  /** What the device makes of a question whose options are all gone. */
  nothingToChoose: -1,
} as const
