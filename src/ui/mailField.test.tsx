/*
 * Renders a mail field holding three addresses in a real browser page and measures its layout. The
 * text has to fit without scrolling, and the button has to stay within the field's height and keep
 * its place whichever of the two has the focus.
 */
import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { Button, FormGroup, MailField } from './'
import './styles/index.css'

/**
 * A no-op at first, so the clean-up can call it even if a test fails before it renders.
 */
let dispose = (): void => {}
afterEach(() => {
  dispose()
  document.documentElement.style.fontSize = ''
})

it.each(['16px', '20px'])('shows every address, and its button stays beside it, with text of %s', async (size) => {
  document.documentElement.style.fontSize = size
  await page.viewport(358, 844)
  const addresses = 'andrea.ammann@huber-zbinden-confectionery.example; ben@berg.example;carla@berg.example'
  dispose = render(() => (
    <FormGroup>
      <MailField id="mail" label="e-Mail" value={addresses} onInput={() => {}}>
        <Button icon="addressbook" label="Contacts" onPress={() => {}} />
      </MailField>
    </FormGroup>
  ), document.body)
  const [field, button] = [document.querySelector('textarea')!, document.querySelector('button')!]
  const place = button.getBoundingClientRect()
  expect(place.top).toBeGreaterThanOrEqual(field.getBoundingClientRect().top)
  expect(place.bottom).toBeLessThanOrEqual(field.getBoundingClientRect().bottom)
  // A textarea that cuts its text off has a larger scrollHeight than clientHeight.
  expect(field.scrollHeight).toBeLessThanOrEqual(field.clientHeight)
  field.focus()
  expect(button.getBoundingClientRect()).toEqual(place)
  button.focus()
  expect(button.getBoundingClientRect()).toEqual(place)
})
