/*
 * Shows switches, segments and rows in pairs, one on and one off, while the browser emulates
 * forced colours, and compares their computed backgrounds. Two different colours for each kind
 * mean that the state can still be seen.
 */
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { cdp } from 'vitest/browser'
import { ListRow, Segmented, SwitchField, textOptions } from './'
import './styles/index.css'

const useTheme = (value: 'active' | 'none') =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] })
// The emulation belongs to the page, not to what is rendered, so disposing of the view wouldn't
// end it.
afterEach(() => useTheme('none'))

it('a contrast theme shows what is chosen and what is switched on', async () => {
  const dispose = render(() => (
    <>
      <SwitchField label="On" checked onChange={() => {}} />
      <SwitchField label="Off" checked={false} onChange={() => {}} />
      <Segmented label="Tabs" options={textOptions(['Items', 'Total'])} value="Items" onChange={() => {}} />
      <ListRow pressed onPress={() => {}}>Aebi</ListRow>
      <ListRow pressed={false} onPress={() => {}}>Bieri</ListRow>
    </>
  ), document.body)
  await useTheme('active')
  const grounds = (parts: string): string[] =>
    [...document.querySelectorAll(parts)].map((part) => getComputedStyle(part).backgroundColor)
  for (const parts of ['.switch input', '.segmented label', '.listRow']) {
    // Polls, since a background may take a moment to change after the switch of theme.
    await expect.poll(() => new Set(grounds(parts)).size, { message: parts }).toBe(2)
  }
  dispose()
})
