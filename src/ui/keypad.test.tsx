/*
 * Tests the app's keypad with real taps: as a calculator opened by a button, and as the way to
 * type into number fields. All that a screen would be told, whether numbers, taps or scanned
 * codes, goes through `hear` into one list, so the tests can check the order as well as the
 * values. Many tests run twice, with the keypad and with a plain keyboard, since both have to
 * behave alike when something interrupts.
 */
import { createSignal, For, Show, type JSX } from 'solid-js'
import { render } from 'solid-js/web'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { Button, hearScanners, inform, keyPad, KeyPadView, MessageBox, NumberField, Sheet, takeCode } from './'
import './styles/index.css'

/** What the screen hears, in its order. */
let heard: unknown[] = []
const hear = (what: unknown): unknown => heard.push(what)
// Once for all tests: the handler looks up `heard` at each call, so it also reaches the new list
// that every test begins with.
hearScanners(() => ({ id: 'Screen', view: () => null, scans: () => (code) => hear(code) }))

let dispose = (): void => {}
const show = (view: () => JSX.Element): void =>
  void (dispose = render(() => <><main>{view()}</main><KeyPadView /><MessageBox /></>, document.body))
beforeEach(() => { heard = [] })
afterEach(async () => {
  dispose()
  // The keypad outlives the view, so a test that enables it would otherwise change the next one.
  keyPad.disable()
  await page.viewport(414, 896)
})

/**
 * Exact, or the key 1 would also be found in any longer name that contains a 1.
 */
const press = (name: string): Promise<void> => userEvent.click(page.getByRole('button', { name, exact: true }))
/**
 * One press for each character: '12' is 1, then 2.
 */
async function type(keys: string, hasKeypad = true): Promise<void> {
  for (const key of keys) {
    if (hasKeypad) await press(key)
    // No faster than people do.
    else {
      await userEvent.keyboard(key)
      await new Promise((resolve) => { setTimeout(resolve, 60) })
    }
  }
}

/** A list whose quantities are typed with the calculator, each beside a button of its own. */
function Counts(): JSX.Element {
  return (
    <For each={['Oil', 'Salt']}>
      {(name) => {
        // The row goes to the keypad along with the callback, and tells it what the count is for.
        let row!: HTMLDivElement
        const count = (): void => keyPad.showCalc((entry) => hear(`${name} ${entry}`), '', row)
        return (
          <div ref={row}>
            <Button onPress={count}>{`Count ${name}`}</Button>
            <Button onPress={() => hear(`Picture of ${name}`)}>{`Show ${name}`}</Button>
          </div>
        )
      }}
    </For>
  )
}

it('what was typed belongs to what the keypad was opened for, and comes before what was tapped', async () => {
  show(() => <Counts />)
  await press('Count Oil')
  await type('12')
  await press('Show Oil')
  // The tap on the other button first ends the number, so 12 is heard before the picture.
  expect([heard, keyPad.isShown()]).toEqual([['Oil 12', 'Picture of Oil'], false])
  await press('Count Oil')
  await type('3')
  await press('Count Salt')
  await type('4')
  await press('Enter')
  // The first two entries are those of the first half, checked above.
  expect(heard.slice(2)).toEqual(['Oil 3', 'Salt 4'])
})

it('Enter with nothing typed counts nothing', async () => {
  show(() => <Counts />)
  await press('Count Oil')
  await press('Enter')
  await press('Count Salt')
  await type('0')
  await press('Enter')
  // Nothing typed is not the same as 0: Oil is left out, while Salt is counted with 0.
  expect([heard, keyPad.isShown()]).toEqual([['Salt 0'], false])
})

it('a count that a message interrupts is typed on', async () => {
  show(() => <Counts />)
  await press('Count Oil')
  await type('1')
  // Not awaited, since the test itself has to press OK next.
  void inform('Synchronized')
  await press('OK')
  await type('2')
  await press('Enter')
  expect(heard).toEqual(['Oil 12'])
})

it('a second tap on what opened the keypad closes it', async () => {
  show(() => <Counts />)
  await press('Count Oil')
  await type('5')
  await press('Count Oil')
  // The second tap hands over the 5 and must not open the keypad again right away.
  expect([heard, keyPad.isShown()]).toEqual([['Oil 5'], false])
  await press('Count Oil')
  expect(keyPad.isShown()).toBe(true)
})

it('the plain calculator stays until its button is tapped again', async () => {
  show(() => <><Button onPress={() => keyPad.showCalc()}>Calculator</Button><Counts /></>)
  await press('Calculator')
  await type('12')
  await press('Show Oil')
  // Opened without a callback or a row, it belongs to nothing on the screen, so a tap elsewhere
  // neither closes it nor ends its number.
  expect([keyPad.isShown(), keyPad.getValue()]).toEqual([true, '12'])
  await press('Calculator')
  expect(keyPad.isShown()).toBe(false)
})

const keyboards = [['the keypad', true], ['a keyboard', false]] as const

function Quantity(): JSX.Element {
  // Starts with 5, so a test also sees that the first key replaces the old number: 1 gives 1, not
  // 51.
  const [quantity, setQuantity] = createSignal('5')
  return <NumberField label="Quantity" value={quantity()} onInput={(text) => { setQuantity(text); hear(text) }} />
}

async function typeQuantity(keys: string, hasKeypad: boolean): Promise<HTMLInputElement> {
  // Before the field is tapped, as it is the tap that brings up the keypad.
  if (hasKeypad) keyPad.enable()
  show(() => <><Quantity /><Button onPress={() => hear('Go')}>Go</Button></>)
  const field = page.getByLabelText('Quantity')
  await userEvent.click(field)
  await type(keys, hasKeypad)
  return field.element() as HTMLInputElement
}

it.each(keyboards)('whoever is interrupted by a message types on with %s; a field that is tapped anew begins anew', async (_, has) => {
  const field = await typeQuantity('1', has)
  void inform('Synchronized')
  await press('OK')
  await type('2', has)
  // The message came between 1 and 2, yet they make one number. The tap on Go does end it, so the
  // 3 further down stands alone instead of making 123.
  expect(field.value).toBe('12')
  await press('Go')
  await userEvent.click(field)
  await type('3', has)
  expect(field.value).toBe('3')
})

it.each(keyboards)('whoever is told after Enter that a number is wrong types it anew with %s', async (_, has) => {
  if (has) keyPad.enable()
  const refuse = (): Promise<void> => inform('Wrong')
  show(() => <NumberField label="Quantity" value="5" onInput={hear} onEnter={refuse} />)
  await userEvent.click(page.getByLabelText('Quantity'))
  await type('1', has)
  await (has ? press('Enter') : userEvent.keyboard('{Enter}'))
  await press('OK')
  await type('3', has)
  // A 13 here would mean that Enter had not ended the refused number.
  await expect.poll(() => heard.at(-1)).toBe('3')
})

it.each(keyboards)('whoever has looked at another app types on with %s', async (_, has) => {
  const field = await typeQuantity('1', has)
  const left: string[] = []
  // Added after the typing, so the focus from the first tap isn't among them. They stand for a
  // screen that listens at the field: `typeOnAfterwards` catches the events at the window and
  // stops them before they get here.
  for (const type of ['blur', 'focusout', 'focus']) field.addEventListener(type, () => left.push(type))
  // What a browser tells of it; the field stays the active one.
  const tell = (type: string, bubbles = false): boolean => field.dispatchEvent(new FocusEvent(type, { bubbles }))
  tell('blur')
  tell('focusout', true)
  // Safari tells it twice.
  for (let time = 0; time < 2; time++) tell('focus')
  tell('focusin', true)
  await type('2', has)
  // The 2 was added to the 1, and the field heard nothing of the absence.
  expect([field.value, left]).toEqual(['12', []])
})

it.each(keyboards)('a scan ends what is typed with %s: it stays where it was typed', async (_, has) => {
  const field = await typeQuantity('25', has)
  // The number has to have arrived first, or the last thing heard couldn't tell the scan from a
  // late 25.
  await expect.poll(() => heard.at(-1)).toBe('25')
  takeCode('4006381333931')
  // The code went to the screen, not into the field, which has lost both focus and keypad.
  expect([field.value, document.activeElement, keyPad.isShown(), heard.at(-1)])
    .toEqual(['25', document.body, false, '4006381333931'])
})

it('a field that goes takes its keypad along, and no other gets what was typed', async () => {
  const [asked, setAsked] = createSignal('first')
  keyPad.enable()
  show(() => (
    <Show when={asked()} keyed>
      {(name) => <NumberField label={name} value="" onInput={(text) => hear(`${asked()} ${text}`)} />}
    </Show>
  ))
  await userEvent.click(page.getByLabelText('first'))
  await type('5')
  // Leaves a calculation open, 5 times something, that could still be handed over when the field
  // goes.
  await press('Multiply')
  heard = []
  // `keyed` builds a new field for the new name, so the one being typed into leaves the page.
  setAsked('second')
  expect([keyPad.isShown(), heard]).toEqual([false, []])
})

it.each([['phone', 390, 844], ['phone on its side', 844, 390], ['tablet', 1024, 768]])(
  'on a %s a sheet stands clear of its keypad, and one tap saves', async (_, width, height) => {
    await page.viewport(width, height)
    keyPad.enable()
    show(() => (
      <Sheet id="wide" title="Invoice" open onClose={() => {}}>
        <style>{'#wide { width: 500px }'}</style>
        <NumberField label="Stop" value="" onInput={hear} />
        <footer class="sheetButtons"><Button onPress={() => hear('saved')}>Save</Button></footer>
      </Sheet>
    ))
    await userEvent.click(page.getByLabelText('Stop'))
    await type('5')
    const { left, bottom } = page.getByRole('button', { name: 'Save' }).element().getBoundingClientRect()
    const keypad = document.querySelector('.keypad')!.getBoundingClientRect()
    // Above the keypad or to the right of it: either will do, depending on the shape of the
    // screen.
    expect(bottom < keypad.top || left > keypad.right).toBe(true)
    await press('Save')
    // The number first, then the button, from a single tap: saving would otherwise miss the 5.
    expect([heard.slice(-2), keyPad.isShown()]).toEqual([['5', 'saved'], false])
  })

it.each([['phone', 390, 844], ['phone on its side', 844, 390]])('on a %s the row that is counted stays in sight', async (_, width, height) => {
  await page.viewport(width, height)
  const count = ({ currentTarget: row }: { currentTarget: HTMLElement }): void => keyPad.showCalc(hear, '', row)
  show(() => (
    <div class="list" style="position: fixed; inset: 160px 0 0; overflow: auto">
      <For each={Array.from({ length: 20 }, (_, place) => `Product ${place}`)}>
        {(name) => <button style="display: block; width: 100%; height: 60px; scroll-margin: 20px; text-align: start" onClick={count}>{name}</button>}
      </For>
    </div>
  ))
  const list = document.querySelector('.list')!
  // Nothing moves for one that is in full sight, even at the edge.
  if (height > width) {
    // Rows are 60 high, so the second one now begins exactly at the upper edge of the list.
    list.scrollTop = 60
    // A scripted click scrolls nothing by itself, so any movement would come from the keypad.
    list.querySelectorAll('button')[1].click()
    expect([keyPad.isShown(), list.scrollTop]).toEqual([true, 60])
    keyPad.hide()
  }
  for (const name of ['Product 1', 'Product 2', 'Product 19']) {
    const row = page.getByRole('button', { name, exact: true }).element()
    row.scrollIntoView({ block: 'nearest' })
    await userEvent.click(row, { position: { x: 5, y: 5 } })
    const { left, top, bottom } = row.getBoundingClientRect()
    expect(top).toBeGreaterThanOrEqual(list.getBoundingClientRect().top)
    // The point lies just inside the lower left corner; were the keypad over it, the keypad would
    // be found instead of the row.
    expect(document.elementFromPoint(left + 5, bottom - 5)).toBe(row)
  }
})

it.each([
  ['while the phone\'s own keyboard is still going', 360, 340],
  ['before the phone is turned upright', 640, 360],
])('a keypad that comes %s stands whole below the number and its product then', async (_, width, height) => {
  await page.viewport(width, height)
  keyPad.enable()
  show(() => (
    <ul style="position: fixed; inset: 115px 0 60px; margin: 0; padding: 0; overflow: auto">
      <For each={Array.from({ length: 9 }, (_, place) => place)}>
        {(place) => <li style="height: 80px; text-align: center"><b>Product {place}</b><NumberField label={`Quantity ${place}`} value="" onInput={hear} /></li>}
      </For>
    </ul>
  ))
  // The first, a middle and the last row, since at either end the list has less left to scroll.
  for (const place of [0, 4, 8]) {
    await page.viewport(width, height)
    await userEvent.click(page.getByLabelText(`Quantity ${place}`))
    // Only now does the window get its final size, with the keypad already open: it has to find
    // its place again.
    await page.viewport(360, 640)
    const keypad = document.querySelector('.keypad')!.getBoundingClientRect()
    expect([keypad.left >= 0, keypad.right <= 360]).toEqual([true, true])
    const { top, bottom } = page.getByLabelText(`Quantity ${place}`).element().closest('li')!.getBoundingClientRect()
    // Measured on the whole row, so that the product's name is seen along with its number; 115 is
    // where the list begins.
    expect([top >= 115, bottom <= keypad.top], `${place}: ${top} to ${bottom}`).toEqual([true, true])
    keyPad.hide()
  }
})

it('on a tablet whoever types at the right sees whose number it is', async () => {
  await page.viewport(1024, 768)
  keyPad.enable()
  show(() => (
    <ul style="position: fixed; inset: 160px 0 0; margin: 0; padding: 0 0 0 400px; overflow: auto">
      <For each={Array.from({ length: 20 }, (_, place) => place)}>
        {(place) => <li style="display: flex; justify-content: space-between; height: 60px"><b>Product {place}</b><NumberField label={`Quantity ${place}`} value="" onInput={hear} /></li>}
      </For>
    </ul>
  ))
  await userEvent.click(page.getByLabelText('Quantity 9'))
  const name = page.getByText('Product 9').element()
  const { left, top } = name.getBoundingClientRect()
  // The name begins 400 pixels from the left and its field is at the far right; the keypad must
  // not cover the name in between.
  expect(document.elementFromPoint(left + 5, top + 5)).toBe(name)
})
