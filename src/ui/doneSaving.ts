type Continuation = () => unknown

/** For steps that truly queue up for each other: `done` runs the oldest one. Everything else awaits its own answer. */
export class DoneSaving {
  private donefn: (Continuation | undefined)[] = []
  private fnvalue: unknown

  /** `whenIdle` hides the busy overlay: nothing is left to wait for. */
  constructor(private readonly whenIdle: () => void) {}

  setDone(next?: Continuation): void {
    this.donefn.push(next)
  }

  fireEvent(_event: 'done'): void {
    this.OnDone()
  }

  OnDone(): void {
    const next = this.donefn.shift()
    if (next) next()
    else this.whenIdle()
  }

  setValue(value: unknown): void {
    this.fnvalue = value
  }

  getValue(): unknown {
    return this.fnvalue
  }

  getPendingFN(): number {
    return this.donefn.length
  }

  isSet(): boolean {
    return this.donefn.length > 0
  }

  clearAll(): void {
    this.donefn = []
    this.fnvalue = null
  }
}
