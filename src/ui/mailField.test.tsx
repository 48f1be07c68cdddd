import { render } from 'solid-js/web'
import { afterEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { Button, FormGroup, MailField } from './'
import './styles/index.css'

let dispose = (): void => {}
afterEach(() => dispose())

it('shows every address, and its button stays where it is while it is typed in', async () => {
  await page.viewport(390, 844)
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
  expect(field.scrollHeight).toBeLessThanOrEqual(field.clientHeight)
  field.focus()
  expect(button.getBoundingClientRect()).toEqual(place)
  button.focus()
  expect(button.getBoundingClientRect()).toEqual(place)
})
