import { loadPart } from './parts'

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

/** How the user learns that a screen is on its way. The first time its code may come over a slow line. */
let showThatItComes = <T>(screen: Promise<T>): Promise<T> => screen
export function whileBuilding(show: typeof showThatItComes): void {
  showThatItComes = show
}

function build(name: Name): Promise<unknown> {
  const builder = builders.get(name)
  if (!builder) throw new Error(`Nobody builds ${String(name)}`)
  const member = loadPart(builder).then((built) => Object.assign(ZORRovo, { [name]: built })[name])
    // A room that failed to load, on a lost connection for one, is asked for again.
    .finally(() => building.delete(name))
  building.set(name, member)
  return member
}

/** `quietly` is for what no user waits for. */
export async function load<N extends Name>(name: N, how?: 'quietly'): Promise<Members[N]> {
  check(name)
  if (name in ZORRovo) return ZORRovo[name] as Members[N]
  const member = (building.get(name) ?? build(name)) as Promise<Members[N]>
  return how === 'quietly' ? member : showThatItComes(member)
}
