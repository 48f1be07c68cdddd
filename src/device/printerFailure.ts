/** None was chosen; it can't be reached or has stopped taking what it should print; or this device prints nothing at all. */
export class PrinterFailure extends Error {
  constructor(readonly reason: 'none' | 'silent' | 'unavailable', options?: ErrorOptions) {
    super(`No print: ${reason}`, options)
  }
}
