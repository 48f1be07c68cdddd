/** None was chosen; it doesn't answer, or not any more; or this device prints nothing at all. */
export class PrinterFailure extends Error {
  constructor(
    readonly reason: 'none' | 'silent' | 'unavailable',
    options?: ErrorOptions,
  ) {
    super(`No print: ${reason}`, options)
  }
}
