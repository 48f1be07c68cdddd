/*
 * Runs small made-up commands through the real registry, from registration to answer or failure.
 * The registry lives in module-wide maps, so the tests share it and their order matters: one
 * command is held back at the start, and once the loading test has registered it, it stays known.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { command, errorMap, handleRequest, loadCommandsWith, mapCommandToECF, mapCommandToValCF, registerCommands, validationMap, type CommandsOf } from './commands'

const twoResults = (results: [number, string], params: { start: number }) => [...results, params.start]
const commands = {
  testRoom: command([(): string => 'a room'], ([name]: [string]): string => name),
  testSum: command([(params: { start: number }): number => params.start + 1, async (_: unknown, [first]: [number]): Promise<string> => `after ${first}`], twoResults),
  testThrow: command([(): never => { throw new Error('broken') }], () => 'never'),
  testStop: command([(_: { start: number }): string => 'stop', (): never => { throw new Error('ran on') }], () => 'never'),
}
declare module './commands' { interface Commands extends CommandsOf<typeof commands> {} }
/**
 * Held back so that its first request finds no command and has to call the loader.
 */
const { testRoom, ...known } = commands
registerCommands(known)

// Business and view functions stay, since they are registered only once, above.
afterEach(() => { validationMap.clear(); errorMap.clear() })

describe('a request', () => {
  it('hands each step the results before it and answers with its view', async () => {
    // With start 1 the first step gives 2, the second reads that 2, and the view appends start:
    // [2, 'after 2', 1].
    const answer: (number | string)[] = await handleRequest('testSum', { start: 1 })
    expect(answer).toEqual([2, 'after 2', 1])
  })
  it('ends at the first step that throws, and its caller sees the failure', async () => {
    const heard: string[] = []
    mapCommandToECF('runFailure', (message) => heard.push(message))
    await expect(handleRequest('testThrow')).rejects.toThrow('broken')
    expect(heard).toEqual(['broken'])
  })
  it('goes no further than a step that says stop', async () => {
    // The second step would throw, so resolving proves that it never ran; the view is skipped too,
    // or the answer would be 'never'.
    await expect(handleRequest('testStop', { start: 1 })).resolves.toBeUndefined()
  })
  it('is refused when validation fails or nobody knows the command', async () => {
    mapCommandToValCF('testSum', () => false)
    await expect(handleRequest('testSum', { start: 1 })).rejects.toThrow('validation failed')
    await expect(handleRequest('nobody' as 'testThrow')).rejects.toThrow('There is no command nobody')
  })
  it('brings the rooms with their first command, and asks again after a load that failed', async () => {
    // Only the first call rejects; the next one falls through to the function that registers the
    // command.
    const load = vi.fn(async () => registerCommands({ testRoom })).mockRejectedValueOnce(new Error('no connection'))
    loadCommandsWith(load)
    await handleRequest('testSum', { start: 1 })
    expect(load).not.toHaveBeenCalled()
    await expect(handleRequest('testRoom')).rejects.toThrow('no connection')
    await expect(handleRequest('testRoom')).resolves.toBe('a room')
  })
  // The type checker does the testing here: the expected error becomes an error itself once the
  // line below it compiles. At run time no step is called.
  it('types refuse a step that needs results nobody gave', () => {
    // @ts-expect-error the second step expects a text where a number was given
    command([(): number => 1, (_: unknown, [text]: [string]): string => text], () => 0)
  })
})
