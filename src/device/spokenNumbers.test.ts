/*
 * Checks which sounds a quantity is made of and when each starts, then that a sound file exists
 * for them. Expected values are written as name@milliseconds.
 */
import { existsSync } from 'node:fs'
import { describe, expect, it } from 'vitest'
import { spokenQuantity } from './spokenNumbers'

describe('a spoken quantity', () => {
  const said = (value: number, target?: number) => spokenQuantity(value, target).map(({ name, after }) => `${name.replace('numbers/', '')}@${after}`).join(' ')
  it.each([
    [45, undefined, '45@0'],
    [100, 0, '100@0'],
    [200, 10_000_000, '200@0'],
    [245, 500, '200@0 45@1000'],
    [3612, 0, '3000@0 600@1000 12@2000'],
    [25_100, 0, '25@0 thousand@1000 100@2000'],
    [12, 12, '12@0 scan@500'],
    [12, 10, '2@0 OVER@700'],
    [105, 100, '5@0 OVER@900'],
  ])('%d of %s', (value, target, sounds) => expect(said(value, target)).toBe(sounds))

  it('has a file for every word below a hundred thousand', () => {
    const missing = new Set<string>()
    for (let value = 0; value < 100_000; value += 1) {
      for (const { name } of spokenQuantity(value)) if (!missing.has(name) && !existing(name)) missing.add(name)
    }
    // The loop gives no target, so it never meets the beep or OVER; they are looked up here by
    // name.
    for (const name of ['scan', 'alert', 'click', 'notification', 'numbers/OVER']) if (!existing(name)) missing.add(name)
    expect([...missing]).toEqual([])
  })
})

/**
 * The same words return in thousands of quantities; each name is looked up on the disk once.
 */
const known = new Map<string, boolean>()
function existing(name: string): boolean {
  if (!known.has(name)) known.set(name, existsSync(`public/sounds/${name}.mp3`))
  return known.get(name)!
}
