/** What gives way to a message: the busy overlay. */
const hiders: (() => void)[] = []

export const beforeMessage = (hide: () => void): void => void hiders.push(hide)
export const makeWay = (): void => hiders.forEach((hide) => hide())
