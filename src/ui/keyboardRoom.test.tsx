/*
 * Tests what the page does when a keyboard comes up on the screen, and when the outline of the
 * focus is seen. The keyboard is acted out: the visual viewport gets false measures and a `resize`
 * event, upon which `followKeyboard` sets its room anew.
 */
import { render } from 'solid-js/web'
import { expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { askText, Button, confirm, followKeyboard, MessageBox, outlineForKeys, Sheet, TextArea, TextField } from './'
import { answerMessage } from './messageBox'
import './styles/index.css'

/**
 * In pixels. On a phone 844 high, 844 - 330 = 514 stay visible, from 120 down to 634.
 */
const [KEYBOARD, SHIFT] = [330, 120]

/** As Safari does: the page keeps its size, and is shifted so that the field is seen. */
function openKeyboard(): void {
  // The measures can't be assigned, so their getters are replaced. `innerHeight` is read now,
  // after the test has set its window size.
  vi.spyOn(visualViewport!, 'height', 'get').mockReturnValue(innerHeight - KEYBOARD)
  vi.spyOn(visualViewport!, 'offsetTop', 'get').mockReturnValue(SHIFT)
  visualViewport!.dispatchEvent(new Event('resize'))
}

function closeKeyboard(): void {
  vi.restoreAllMocks()
  // Only after the true measures are back, as the event makes them be read at once.
  visualViewport!.dispatchEvent(new Event('resize'))
}

const Note = () => (
  <Sheet open title="Note" onClose={() => {}}>
    <TextArea label="Long" value="" onInput={() => {}} />
    <TextArea label="Longer" value="" onInput={() => {}} />
    <TextField label="Last" value="" onInput={() => {}} />
    <footer class="sheetButtons"><Button onPress={() => {}}>Save</Button></footer>
  </Sheet>
)
const Login = () => (
  <Sheet open title="Login" onClose={() => {}}>
    <TextField label="Name" value="" onInput={() => {}} />
    <footer class="sheetButtons"><Button onPress={() => {}}>Login</Button></footer>
  </Sheet>
)

it.each([['phone', 390, 844], ['tablet', 1024, 768]])('the keyboard on a %s covers nothing that is open', async (_, ...size) => {
  followKeyboard()
  onTestFinished(() => answerMessage('cancel', null))
  await page.viewport(...size)
  const cases = [
    [Login, page.getByRole('button', { name: 'Login' })],
    [Note, page.getByLabelText('Last')],
    [Note, page.getByRole('button', { name: 'Save' })],
    [() => { void askText('Discount', 'Percent'); return <MessageBox /> }, page.getByRole('button', { name: 'OK' })],
  ] as const
  // Each view comes with the element that has to stay reachable: it gets the focus, and must lie
  // between 120 and the upper edge of the keyboard.
  for (const [view, lowest] of cases) {
    const end = render(view, document.body)
    onTestFinished(end)
    const box = (): DOMRect => lowest.element().getBoundingClientRect()
    ;(lowest.element() as HTMLElement).focus()
    const before = box()
    openKeyboard()
    expect(box().top).toBeGreaterThan(SHIFT)
    expect(box().bottom).toBeLessThanOrEqual(SHIFT + innerHeight - KEYBOARD)
    closeKeyboard()
    // To the pixel: neither room for the keyboard nor a scroll may be left over.
    expect(box()).toEqual(before)
    end()
  }
})

it('what opens after a tap has no outline, and after a key it has', async () => {
  outlineForKeys()
  onTestFinished(() => answerMessage('no', null))
  onTestFinished(render(() => <><MessageBox /><Button onPress={() => confirm('harmless', 'Order', 'Save it?')}>Leave</Button></>, document.body))
  const outline = (): string => getComputedStyle(document.activeElement!).outlineStyle
  await page.getByRole('button', { name: 'Leave' }).click()
  await expect.poll(() => document.activeElement?.textContent).toBe('Yes')
  expect(outline()).toBe('none')
  // A key from the test browser counts as the user's own; one dispatched by a script would not be
  // trusted, and would bring no outline.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}')
  expect(outline()).toBe('solid')
})
