/**
 * Everything that rooms share by name: screens, the shell, record stores. A room declares what it adds:
 *
 *     declare module './zorRovo' { interface Members { Customers: Card } }
 *     buildOnFirstUse('Customers', async () => (await import('./frmCustomers')).frmCustomers())
 */
// oxlint-disable-next-line typescript/no-empty-object-type
export interface Members {}

/** A screen's member exists once it has been built; `load` builds it. */
export const ZORRovo: Partial<Members> = {}

type Name = keyof Members
const builders = new Map<Name, () => Promise<unknown>>()
const building = new Map<Name, Promise<unknown>>()

export function buildOnFirstUse<N extends Name>(name: N, build: () => Promise<Members[N]>): void {
  builders.set(name, build)
}

export async function load<N extends Name>(name: N): Promise<Members[N]> {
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
