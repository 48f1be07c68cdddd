/** Codes that are stored with customers, and with what belongs to them, and sent to the office. */
export const contactType = { customer: 1, vendor: 2, salesRep: 3, distributor: 6 } as const

/** One of a file is the caption of a photo. */
export const noteType = { office: 1, device: 2, file: 4 } as const

/** What a stored position belongs to, by its `pkTypeId`. */
export const gpsKinds = {
  document: 1, visitStart: 2, visitEnd: 3, clockIn: 4, clockOut: 5, customer: 6, callLog: 7,
} as const

/** Whose signature a picture is, by its `pkTypeId`. */
export const signatureOf = { document: 1, result: 2 } as const
