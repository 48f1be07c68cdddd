/** Rows of a visit's list that are no activities, by their `cActivityTypeId`. */
export const rowType = {
  photos: 10_000_000, accountPhotos: 10_000_001,
  order: 20_000_001, invoice: 20_000_002, credit: 20_000_004, eOrder: 20_000_005, suggestedOrder: 20_000_007,
  authorizedProducts: 80_000_001, drawings: 90_000_000, task: 500_050_000, time: 510_000_000, newTime: 510_000_001,
} as const

/** How far a time entry is that isn't done yet: its kind was chosen, or it runs. */
export const timeStatus = { chosen: 10, running: 11 } as const
