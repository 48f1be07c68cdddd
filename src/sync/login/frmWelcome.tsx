/*
 * Draws the wizard that sets the app up: a single sheet whose content follows `wizard.page` in the
 * model. Pages with one switch come from the `choices` table, the others have a component each.
 * The button at the bottom moves on through `model.nextStep`, and a switch is handed to the model
 * for saving as soon as it is flipped.
 */
import { For, Match, onMount, Show, Switch, type JSX } from 'solid-js'
import { config } from '../../config'
import { appName, currentver } from '../../framework/environment'
import { Lang, type Phrase } from '../../lang/lang'
import { Button, FormGroup, NumberField, renderOver, running, Sheet, SwitchField } from '../../ui'
import '../setUp.css'
import { createWelcome, type Page, type Toggle } from './welcomeModel'

type Model = ReturnType<typeof createWelcome>

/** A page with one choice; the phrases mark where a new paragraph begins. */
const choices: Partial<Record<Page, { setting: Toggle; phrase: Phrase; about: Phrase[] }>> = {
  template: { setting: 'OrderShowTemplate', phrase: 'cust_temp', about: ['wel_msg4'] },
  inventory: { setting: 'CheckInventory', phrase: 'wel_msg_11', about: ['wel_msg_12'] },
  keypad: { setting: 'KeyPadEnabled', phrase: 'itm_code_key', about: ['wel_msg6', 'wel_msg7'] },
}

/**
 * Splits at each run of tags, so "One<br><br>Two" gives "One" and "Two". The group must stay
 * non-capturing, as `split` would otherwise return the tags among the texts. The filter drops the
 * empty piece that a tag at the start or end leaves.
 */
const paragraphs = (phrases: Phrase[]): string[] =>
  phrases.flatMap((phrase) => Lang.trans(phrase).split(/(?:<[^>]*>)+/)).filter(Boolean)

const Welcome = (): JSX.Element => (
  <div class="setUpPage">
    <img src="icon.svg" alt="" width="72" height="72" />
    <h1>{appName}</h1>
    <p>{Lang.trans('Version')} {currentver}</p>
    <p>{Lang.trans('wel_msg1')}</p>
    <p><b>{Lang.trans('wel_msg2')}</b></p>
  </div>
)

function Account({ model }: { model: Model }): JSX.Element {
  // Lets the update that shows this page finish before the field is focused, so the number can be
  // typed at once.
  onMount(() => queueMicrotask(() => document.getElementById('newAccountId')?.focus()))
  return (
    <>
      <FormGroup title={Lang.trans('wel_msg3')}>
        <NumberField id="newAccountId" label={Lang.trans('CustomerNo')} value={model.wizard.newAccountId}
          onEnter={model.nextStep} onInput={(newAccountId) => model.setWizard({ newAccountId })} />
      </FormGroup>
      <p class="or">{Lang.trans('or_else')}</p>
      <Button id="btnWelDemo" look="action" disabled={running()} onPress={model.useDemo}>{Lang.trans('Demo')}</Button>
    </>
  )
}

/**
 * Going from one choice page to the next keeps `Match` truthy, so Solid keeps this component and
 * changes its `choice`. That is why `props` isn't taken apart and `setting` is a function: a value
 * read once would leave the switch tied to the first page's setting.
 */
const Choice = (props: { model: Model; choice: NonNullable<(typeof choices)[Page]> }): JSX.Element => {
  const setting = () => props.choice.setting
  return (
    <>
      <FormGroup>
        <SwitchField id={setting()} label={Lang.trans(props.choice.phrase)} checked={props.model.wizard.on[setting()]}
          onChange={(on) => props.model.saveCheckBoxSetting(setting(), on)} />
      </FormGroup>
      <For each={paragraphs(props.choice.about)}>{(text) => <p class="explanation">{text}</p>}</For>
    </>
  )
}

/**
 * After choosing the demo, the user sees the sample account's name and password here; otherwise
 * there is just a heading.
 */
const Final = ({ model }: { model: Model }): JSX.Element => (
  <div class="setUpPage">
    <Show when={model.wizard.isDemo} fallback={<h1>{Lang.trans('wel_msg10')}</h1>}>
      <h1>{Lang.trans('wel_msg8')}</h1>
      <p>{Lang.trans('remember_login')}</p>
      <p><b>{Lang.label('username')} <span class="secret">{config.sampleAccount.username}</span></b></p>
      <p><b>{Lang.label('password')} <span class="secret">{config.sampleAccount.password}</span></b></p>
    </Show>
  </div>
)

/**
 * The table is asked first; it has no entry for the welcome, account and final pages, which fall
 * through to their own matches. `mayFinish` blocks the button on whatever page is shown, not just
 * on the last.
 */
function Wizard({ model }: { model: Model }): JSX.Element {
  const { wizard } = model
  const nextText = () =>
    (running() ? `${Lang.trans('Updating')}…` : Lang.trans(wizard.page === 'final' ? 'Synchronize' : 'Next'))
  return (
    <Sheet id="Welcome" title={Lang.trans('zormsetup')} full open={wizard.shown} closeLabel={Lang.trans('Cancel')}
      onClose={model.close}>
      <div class="setUp">
        <Switch>
          <Match when={choices[wizard.page]}>{(choice) => <Choice model={model} choice={choice()} />}</Match>
          <Match when={wizard.page === 'welcome'}><Welcome /></Match>
          <Match when={wizard.page === 'account'}><Account model={model} /></Match>
          <Match when={wizard.page === 'final'}><Final model={model} /></Match>
        </Switch>
      </div>
      <footer class="sheetButtons">
        <Button id="btnWelNext" look="confirm" autofocus disabled={running() || !wizard.mayFinish}
          onPress={model.nextStep}>{nextText()}</Button>
      </footer>
    </Sheet>
  )
}

export interface WelcomeForm {
  showWelcome(closed?: () => void): void
}

/**
 * The first sync isn't started here: `startFirstSync` is merely passed to the model. The wizard is
 * rendered once, and `showWelcome` opens that same one each time.
 */
export function frmWelcome(startFirstSync: () => Promise<void>): WelcomeForm {
  const model = createWelcome(startFirstSync)
  renderOver(() => <Wizard model={model} />)
  return { showWelcome: model.show }
}
