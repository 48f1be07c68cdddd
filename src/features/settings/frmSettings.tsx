/*
 * Shows the settings list and the cards that its rows lead to. `frmSettings` builds all of them
 * once and returns the list's card; pressing a row goes through `open`, which either switches to a
 * card or runs an action and then rereads the list. Stored settings are not reactive, so the views
 * read them through a reader whose `refresh` makes them look again. That happens when a card is
 * shown, after a choice and after an action. The list, the account card and each choice card have
 * readers of their own.
 */
import { createSignal, For, Index, Show, type JSX } from 'solid-js'
import { GetSetting, SaveSetting } from '../../database/settings'
import { device } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { openScreen } from '../../shell/openScreen'
import { FormGroup, Icon, ListRow, NumberField, Page, runAction, SwitchField, type Card } from '../../ui'
import { createAccountNumber, type AccountNumber } from './accountNumber'
import { choiceCards, type ChoiceCard, type ChoiceCardId } from './choices'
import { changeSlot, chosenSlot, slotChoices } from './databaseSlots'
import { settingSections, type SettingRow, type SettingsCardId, type Way } from './settingRows'
import './settings.css'
import type { Switch } from './switches'

/**
 * In weeks, and text like the stored settings. It is one of the usual values of the retention
 * card, so that card can show it as chosen.
 */
const USUAL_RETENTION = '12'

/** Settings tell nobody that they changed: what was read through it is read anew after `refresh`. */
function createReader() {
  // The value stays undefined for good; without `equals: false` Solid would see no change and wake
  // nobody.
  const [turn, refresh] = createSignal(undefined, { equals: false })
  // Calling `turn()` first subscribes whatever is being computed, so `value` is evaluated again
  // after each `refresh`. A setting read outside `read` keeps its old look.
  return { refresh: (): void => void refresh(), read: <T,>(value: () => T): T => (turn(), value()) }
}
type Reader = ReturnType<typeof createReader>

/**
 * A row that doesn't ask is offered.
 */
const isOffered = ({ isOffered: asked }: SettingRow): boolean => asked?.() ?? true

const SwitchRow = (props: { row: Switch; reader: Reader }): JSX.Element => (
  <SwitchField label={props.row.label} checked={props.reader.read(props.row.isOn)} onChange={props.row.turn} />
)

/**
 * The arrow appears only where `opens` names a card. Rows that run a function, such as the one for
 * logging out, go without it.
 */
function WayRow(props: { row: Way; reader: Reader; open: (row: Way) => unknown }): JSX.Element {
  return (
    <ListRow onPress={() => props.open(props.row)}>
      <span class="way">
        <span>{props.row.label}</span>
        <span class="value">{props.reader.read(() => props.row.value?.())}</span>
        <Show when={typeof props.row.opens === 'string'}><Icon name="forward" size={18} /></Show>
      </span>
    </ListRow>
  )
}

/**
 * The rows are filtered inside `read`, so after a refresh each is asked again whether it is
 * offered. The filter passes on the same row objects, by which `For` keeps the elements of rows
 * that stay. The key `opens` tells a way from a switch.
 */
function SettingsView(props: { reader: Reader; open: (row: Way) => unknown }): JSX.Element {
  return (
    <Page>
      <div class="stack">
        <For each={settingSections()}>
          {({ title, rows }) => (
            <FormGroup title={title}>
              <For each={props.reader.read(() => rows.filter(isOffered))}>
                {(row) => ('opens' in row
                  ? <WayRow row={row} reader={props.reader} open={props.open} />
                  : <SwitchRow row={row} reader={props.reader} />)}
              </For>
            </FormGroup>
          )}
        </For>
      </div>
    </Page>
  )
}

type Choices = Pick<ChoiceCard, 'id' | 'choices' | 'chosen' | 'choose'> & { reader: Reader }

/**
 * `choices` makes new option objects at each reading. `Index` goes by position and only updates
 * the labels, where `For` would build every radio button anew.
 */
function RadioChoices(props: Choices): JSX.Element {
  async function choose(value: string): Promise<void> {
    try {
      await props.choose(value)
    } finally {
      // Runs after a failure too, for instance when `changeSlot` refuses during a sync: the
      // browser has already marked the pressed button, while the stored choice is still the old
      // one. The error itself goes on to `runAction`.
      props.reader.refresh()
    }
  }
  return (
    <Index each={props.reader.read(props.choices)}>
      {(choice) => (
        <label class="choice">
          <span>{choice().label}</span>
          <input type="radio" name={props.id} checked={props.reader.read(props.chosen) === choice().value}
            onChange={() => runAction(() => choose(String(choice().value)))} />
        </label>
      )}
    </Index>
  )
}

/**
 * The second group appears only for a card with switches, which among the choice cards is the
 * scanner's.
 */
function ChoiceView(props: { card: ChoiceCard; reader: Reader }): JSX.Element {
  return (
    <Page>
      <div class="stack">
        <FormGroup note={props.card.instruction}>
          <RadioChoices {...props.card} reader={props.reader} />
        </FormGroup>
        <Show when={props.card.switches}>
          {(switches) => (
            <FormGroup title={Lang.trans('Scanner2')}>
              <For each={switches().filter(isOffered)}>{(row) => <SwitchRow row={row} reader={props.reader} />}</For>
            </FormGroup>
          )}
        </Show>
      </div>
    </Page>
  )
}

const AccountNumberView = (props: { model: AccountNumber; reader: Reader }): JSX.Element => (
  <Page>
    <div class="stack">
      <FormGroup note={Lang.trans('set_msg_4')}>
        <NumberField id="cAccountId" label={Lang.trans('CustomerNo')} placeholder={Lang.trans('CustomerNo')}
          value={props.model.number()} onInput={props.model.enter} onEnter={props.model.saveAccountNumber} />
      </FormGroup>
      <FormGroup>
        <RadioChoices id="dbName" choices={slotChoices} chosen={chosenSlot} choose={changeSlot}
          reader={props.reader} />
      </FormGroup>
    </div>
  </Page>
)

/**
 * The reader is made here and not in the view, because `onShow` needs the same one: each showing
 * then reads what was changed elsewhere in the meantime.
 */
function choiceCard(card: ChoiceCard): Card {
  const reader = createReader()
  return { id: card.id, view: () => <ChoiceView card={card} reader={reader} />, onShow: reader.refresh }
}

export function frmSettings(): Card {
  const reader = createReader()
  // Handed to the account number as its `refresh`, so that the database choices, whose labels name
  // the company in each slot, are read again together with the number.
  const slots = createReader()
  const account = createAccountNumber(slots.refresh)
  const choices = choiceCards()
  const cards = new Map<SettingsCardId, { card: Card; title: string }>([
    ['CustAccountNumber', {
      card: {
        id: 'CustAccountNumber', view: () => <AccountNumberView model={account} reader={slots} />,
        onShow: account.activate,
      },
      title: device.isPhone ? Lang.trans('CustomerNo') : Lang.trans('CustomerNumber'),
    }],
    ...Object.entries(choices).map(([id, card]) =>
      [id as ChoiceCardId, { card: choiceCard({ id, ...card }), title: card.title }] as const),
  ])

  // Going back shows the list again, whose `activate` clears this button. `settings` is declared
  // further down, which works because the function runs only after `frmSettings` has returned.
  function show(card: Card, title: string): void {
    main().switchCards(card, title)
    main().showBackButton(Lang.trans('Settings'), () => main().switchCards(settings, Lang.trans('Settings')))
  }

  async function open({ opens }: Way): Promise<void> {
    // The printer card is not in `cards`; it comes through `openScreen`, which receives `show` as
    // the way to display it. This has to stay ahead of the lookup below.
    if (opens === 'PrinterSettings') return openScreen(opens, (card) => show(card, Lang.trans('Printer_Set')))
    if (typeof opens === 'string') {
      // The lookup cannot fail: apart from the printer, every `SettingsCardId` is either the
      // account card or a key of `choiceCards`.
      const { card, title } = cards.get(opens)!
      return show(card, title)
    }
    // Awaited, so that the list is reread only when the action is over, for example after the
    // whole wizard.
    await opens()
    reader.refresh()
  }

  function activate(): void {
    main().clearBackButton()
    // Written only while nothing is stored, so a retention that was chosen or set before is kept.
    if (!GetSetting('orderRetention')) void SaveSetting('orderRetention', USUAL_RETENTION)
    reader.refresh()
  }

  const settings: Card = { id: 'Settings', view: () => <SettingsView reader={reader} open={open} />, onShow: activate }
  return settings
}
