/** What gives way to a message: the busy overlay and the keypad. */
const hiders: (() => void)[] = []

export const beforeMessage = (hide: () => void): void => void hiders.push(hide)
export const makeWay = (): void => hiders.forEach((hide) => hide())
