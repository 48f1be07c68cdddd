/**
 * Named commands. A room's table says what each command does:
 *
 *     const customerCommands = registerCommands({ searchContacts: command([searchContactsBCF], searchContactsVCF) })
 *     declare module './commands' { interface Commands extends CommandsOf<typeof customerCommands> {} }
 *
 * Business functions run in order, each seeing the results before it; the view function turns them into the answer.
 */

type BusinessFunction = (params: never, results: never) => unknown
type ViewFunction = (results: never, params: never) => unknown

type Result<F> = F extends (...args: never) => infer R ? Awaited<R> : never
type ResultsOf<Steps extends readonly BusinessFunction[]> = { -readonly [K in keyof Steps]: Result<Steps[K]> }
type Parameter<F> = F extends (params: infer P, ...rest: never) => unknown ? P : never
type Both<U> = (U extends unknown ? (value: U) => void : never) extends (value: infer I) => void ? I : never
type ParamsOf<Steps extends readonly BusinessFunction[]> = Both<
  { [K in keyof Steps]: [Parameter<Steps[K]>] }[number]
> extends [infer P] ? P : never

/** Refuses a step that expects results which the steps before it don't give. */
type InOrder<Steps extends readonly unknown[], Before extends unknown[] = []> =
  Steps extends readonly [infer First, ...infer Rest]
  ? First extends (params: infer P, results: infer Needed) => infer R
    ? [
        Needed extends readonly unknown[]
          ? Before extends readonly [...Needed, ...unknown[]] ? First : (params: P, results: Before) => R
          : First,
        ...InOrder<Rest, [...Before, Awaited<R>]>,
      ]
    : [First, ...InOrder<Rest, [...Before, Result<First>]>]
  : []

export interface Command<Params, Answer> {
  steps: readonly BusinessFunction[]
  view: ViewFunction
  /** Only for the types. */
  readonly shape?: (params: Params) => Answer
}

export function command<const Steps extends readonly BusinessFunction[], Answer>(
  steps: Steps & InOrder<Steps>,
  view: (results: ResultsOf<Steps>, params: ParamsOf<Steps>) => Answer,
): Command<ParamsOf<Steps>, Awaited<Answer>> {
  return { steps, view: view as ViewFunction }
}

/** The view function of commands whose caller only needs to know that they are done. */
export const doneVCF = (): void => {}

/** Every command of the app; each room adds its own. */
// oxlint-disable-next-line typescript/no-empty-object-type
export interface Commands {}

export type CommandsOf<Table> = { [Name in keyof Table]: Table[Name] }

type Name = keyof Commands & string
type ParamsFor<N extends Name> = Commands[N] extends Command<infer P, unknown> ? P : never
type AnswerOf<N extends Name> = Commands[N] extends Command<never, infer A> ? A : never
type Arguments<P> = unknown extends P ? [params?: unknown] : [params: P]

type Step = (params: unknown, results: unknown[]) => unknown
type View = (results: unknown[], params: unknown) => unknown
type Validation = (...args: unknown[]) => unknown
type ErrorFunction = (message: string) => unknown

export const businessMap = new Map<string, Step[]>()
export const viewMap = new Map<string, View[]>()
export const validationMap = new Map<string, Validation[]>()
export const errorMap = new Map<string, ErrorFunction[]>()

function append<F>(map: Map<string, F[]>, name: string, fn: F): void {
  const functions = map.get(name)
  if (functions) functions.push(fn)
  else map.set(name, [fn])
}

export const mapCommandToBCF = (name: string, fn: BusinessFunction): void => append(businessMap, name, fn as Step)
export const mapCommandToVCF = (name: string, fn: ViewFunction): void => append(viewMap, name, fn as View)
/** Under "default" a validation applies to every command and also gets the command's name. */
export const mapCommandToValCF = (name: string, fn: Validation) => append(validationMap, name, fn)
/** Under a command's name for refused requests, under "runFailure" for functions that throw. */
export const mapCommandToECF = (name: string, fn: ErrorFunction) => append(errorMap, name, fn)

export function registerCommands<Table extends Record<string, Command<never, unknown>>>(table: Table): Table {
  for (const [name, { steps, view }] of Object.entries(table)) {
    // A module that is loaded anew while developing replaces its commands instead of running them twice.
    businessMap.delete(name)
    viewMap.delete(name)
    steps.forEach((step) => mapCommandToBCF(name, step))
    mapCommandToVCF(name, view)
  }
  return table
}

const isKnown = (name: string): boolean => businessMap.has(name) || viewMap.has(name)

let loadRooms = async (): Promise<unknown> => undefined

/** Says how the commands load that nobody needs before the first screen opens. */
export function loadCommandsWith(load: () => Promise<unknown>): void {
  loadRooms = load
}

export class RequestRefused extends Error {}

function runErrorFunctions(name: string, message: string): void {
  for (const fn of errorMap.get(name) ?? []) if (fn(message) === 'stop') return
}

function validate(name: string, params: unknown): void {
  const passes =
    (validationMap.get('default') ?? []).every((fn) => fn(name, params) !== false) &&
    (validationMap.get(name) ?? []).every((fn) => fn(params) !== false)
  if (passes) return
  runErrorFunctions(name, 'validation failed')
  throw new RequestRefused(`${name}: validation failed`)
}

async function runFunctions(name: string, params: unknown): Promise<unknown> {
  const results: unknown[] = []
  for (const step of businessMap.get(name) ?? []) {
    const result = await step(params, results)
    if (result === 'stop') return undefined
    results.push(result)
  }
  let answer: unknown
  for (const view of viewMap.get(name) ?? []) {
    const shown = await view(results, params)
    if (shown === 'stop') break
    answer = shown
  }
  return answer
}

/** Runs a command. The answer is its view function's; whatever fails on the way is the caller's failure. */
export async function handleRequest<N extends Name>(
  name: N,
  ...[params]: Arguments<ParamsFor<N>>
): Promise<AnswerOf<N>> {
  if (!isKnown(name)) await loadRooms()
  if (!isKnown(name)) throw new RequestRefused(`There is no command ${name}`)
  const given = params ?? []
  validate(name, given)
  try {
    return (await runFunctions(name, given)) as AnswerOf<N>
  } catch (failure) {
    runErrorFunctions('runFailure', failure instanceof Error ? failure.message : String(failure))
    throw failure
  }
}
