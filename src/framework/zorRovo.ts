/**
 * Everything that rooms share by name: screens, the shell, record stores. A room's `screens.ts` says what it adds:
 *
 *     const screens = buildOnFirstUse({
 *       Customers: async (): Promise<Card> => (await import('./frmCustomers')).frmCustomers(),
 *     })
 *     declare module './zorRovo' { interface Members extends ScreensOf<typeof screens> {} }
 */
// oxlint-disable-next-line typescript/no-empty-object-type
export interface Members {}

/** A screen's member exists once it has been built; `load` builds it. */
export const ZORRovo: Partial<Members> = {}

type Name = keyof Members
type Builder = () => Promise<unknown>
const builders = new Map<string, Builder>()
const building = new Map<Name, Promise<unknown>>()

export type ScreensOf<Builders extends Record<string, Builder>> = {
  [Name in keyof Builders]: Awaited<ReturnType<Builders[Name]>>
}

export function buildOnFirstUse<Builders extends Record<string, Builder>>(screens: Builders): Builders {
  for (const [name, build] of Object.entries(screens)) builders.set(name, build)
  return screens
}

let check: (name: Name) => void = () => {}
/** Refuses, by throwing, what the user may not open. Every way to another room's screen passes here. */
export function guardScreens(refuse: (name: Name) => void): void {
  check = refuse
}

export async function load<N extends Name>(name: N): Promise<Members[N]> {
  check(name)
  if (name in ZORRovo) return ZORRovo[name] as Members[N]
  let member = building.get(name) as Promise<Members[N]> | undefined
  if (!member) {
    const build = builders.get(name)
    if (!build) throw new Error(`Nobody builds ${String(name)}`)
    member = build() as Promise<Members[N]>
    building.set(name, member)
  }
  try {
    return (ZORRovo[name] = await member)
  } finally {
    // A room that failed to load, on a lost connection for one, is asked for again.
    building.delete(name)
  }
}
