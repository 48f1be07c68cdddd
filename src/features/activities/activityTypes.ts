import type { LineFamily } from './lineQueries'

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

/** How each type is worked on. One that isn't here says that its screen is still to come. */
export const screenOf: Partial<Record<number, LineFamily>> = {
  [activityType.note]: 'note',
  [activityType.survey]: 'survey',
  [activityType.optionalSurvey]: 'survey',
  [activityType.commitment]: 'commitment',
  [activityType.adHoc]: 'survey',
  [activityType.contract]: 'survey',
}
