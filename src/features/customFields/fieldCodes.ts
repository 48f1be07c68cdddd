/** Whose fields the company defines. The codes are the office's. */
export const fieldsOf = { accounts: 1, items: 3 } as const

/** Text fields and fields with a list of options share one list of values: there, the latter's ids begin here. */
export const OPTIONS_FROM = 1000
