import { render } from 'solid-js/web'
import { afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { Button, confirm, dropEchoes, MessageBox } from './'
import './styles/index.css'

let answers: boolean[] = []
let end = (): void => {}
beforeAll(dropEchoes)
beforeEach(() => {
  answers = []
  const ask = async (): Promise<void> => void answers.push(await confirm('harmless', 'Info', 'No changes allowed afterwards. Go on?'))
  // Over the whole screen, so that it lies under "Yes" wherever the box comes up.
  end = render(() => <><section class="card everywhere"><Button onPress={ask}>Save</Button></section><MessageBox /></>, document.body)
  document.querySelector<HTMLElement>('.everywhere button')!.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%'
})
afterEach(() => end())

it('a double click answers no question that it has brought up, and a look later a click does', async () => {
  const save = page.getByRole('button', { name: 'Save' })
  await save.click()
  const yes = page.getByRole('button', { name: 'Yes' })
  const { x, y, width, height } = yes.element().getBoundingClientRect()
  await page.getByRole('button', { name: 'No' }).click()
  await userEvent.dblClick(save, { position: { x: x + width / 2, y: y + height / 2 } })
  expect(answers).toEqual([false])
  await yes.click()
  await expect.poll(() => answers).toEqual([false, true])
})
