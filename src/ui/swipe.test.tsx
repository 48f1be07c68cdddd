/*
 * Moves a simulated finger across content that overflows its box both ways, and checks the step
 * that comes out and that no `pointercancel` reached the box.
 */
import { render } from 'solid-js/web'
import { expect, it, onTestFinished } from 'vitest'
import { finger } from '../testing/finger'
import { swipes } from './swipe'

it('a swipe to the right is a step, and the browser takes nothing of it for its own way back', async () => {
  const steps: number[] = []
  const taken: string[] = []
  onTestFinished(render(() => (
    <div style="position: fixed; inset: 0; overflow: auto" onPointerCancel={({ type }) => taken.push(type)}>
      <div {...swipes((step) => steps.push(step))}><p style="width: 200%; height: 3000px">Long and wide</p></div>
    </div>
  ), document.body))
  await finger.comesDown({ x: 50, y: 100 })
  // 150 across against 4 down beats both 60 and twice 4, and to the right gives -1.
  for (const x of [70, 100, 150, 200]) await finger.moves({ x, y: 104 })
  await finger.lifts()
  await expect.poll(() => steps).toEqual([-1])
  expect(taken).toEqual([])
})
