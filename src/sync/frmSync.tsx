/*
 * Draws the synchronisation screen: a tab each for the options, the records still pending and the
 * log, with the start button below. All state sits in the model from `createSync`; the views read
 * `model.sync` and hand taps back to the model's functions. The log lines are shown in two places,
 * the tab and a sheet over the screen, from the same list.
 */
import { For, Match, Show, Switch, type JSX } from 'solid-js'
import { iZOR } from '../database/iZOR'
import { Lang } from '../lang/lang'
import { Button, FormGroup, List, ListRow, Page, Segmented, SwitchField, type Card } from '../ui'
import { SyncLog, SyncLogSheet } from './SyncLog'
import './setUp.css'
import { createSync } from './syncModel'
import { indentOf, labelOf, syncOptions } from './syncPlan'

type Model = ReturnType<typeof createSync>

/**
 * Hiding an option takes away its switch but doesn't touch its tick, which stays in the model. The
 * indent is text put before the translated label.
 */
const Options = ({ model }: { model: Model }): JSX.Element => (
  <div class="stack">
    <FormGroup>
      <For each={syncOptions}>
        {(option) => (
          <Show when={model.isShown(option.id)}>
            <SwitchField id={option.id} label={indentOf(option) + Lang.trans(labelOf(option))}
              checked={model.sync.options[option.id].ticked} onChange={(ticked) => model.tick(option.id, ticked)} />
          </Show>
        )}
      </For>
    </FormGroup>
  </div>
)

/** What the second line of each record holds. */
const PendingColumns = (): JSX.Element => (
  <div class="pendingColumns">
    <span class="grow">[{Lang.trans(iZOR.showRefNumber()
      ? 'ZORAccountNo'
      : 'AccountNo')}] {Lang.trans('TransactionNo')}</span>
    <span>{Lang.trans('Date1')}</span>
  </div>
)

/**
 * With nothing pending and nothing in `left`, the empty list says that no record was found. With
 * nothing pending but texts in `left`, the list is dropped, since that message would contradict
 * the texts below it.
 */
const Pending = ({ model }: { model: Model }): JSX.Element => (
  <>
    <Show when={model.sync.pending.length}><PendingColumns /></Show>
    <Show when={model.sync.pending.length || !model.sync.left.length}>
      <List id="pendingList" each={model.sync.pending} empty={Lang.trans('no_rec_fnd')}>
        {(record) => (
          <ListRow pressed={model.isPicked(record)} onPress={() => model.pick(record)}>
            <div class="main"><span class="grow">{record.Company}</span><span>{record.Type}</span></div>
            <div class="sub">
              <span class="grow">[{record.cAccountId}] {record.Id} {record.name2}</span>
              <span>{record.date}</span>
            </div>
          </ListRow>
        )}
      </List>
    </Show>
    <For each={model.sync.left}>{(text) => <p class="leftOpen">{text}</p>}</For>
  </>
)

function SyncView({ model }: { model: Model }): JSX.Element {
  const { sync } = model
  // A function, so that the count follows the list: three records give "Pending (3)" in the user's
  // language, none gives the bare word. `value` stays untranslated because the matches below
  // compare with it.
  const tabs = (): { value: string; label: string }[] =>
    (['Options', 'Pending', 'Log'] as const).map((tab) => ({
      value: tab,
      label: Lang.trans(tab) + (tab === 'Pending' && sync.pending.length ? ` (${sync.pending.length})` : ''),
    }))
  return (
    <Page
      top={
        <Segmented id="syncTabs" label={Lang.trans('Synchronize')} options={tabs()} value={sync.tab}
          onChange={model.showTab} />
      }
      bottom={
        <Button id="btnStartSync" look="confirm" icon="sync" disabled={sync.isRunning} onPress={model.SyncronizeData}>
          {model.startText()}
        </Button>
      }>
      <Switch fallback={<SyncLog lines={sync.log} />}>
        <Match when={sync.tab === 'Options'}><Options model={model} /></Match>
        <Match when={sync.tab === 'Pending'}><Pending model={model} /></Match>
      </Switch>
      <SyncLogSheet id="syncLog" lines={sync.log} open={sync.showsLog} onClose={model.closeLog} />
    </Page>
  )
}

export interface SyncScreen extends Card {
  /** Once it is on show: a full run without a further tap. */
  startByItself(): Promise<void>
}

/**
 * The model is made outside `view`, so ticks, picked records and log don't depend on the view
 * being drawn.
 */
export function frmSync(): SyncScreen {
  const model = createSync()
  return {
    id: 'Sync', view: () => <SyncView model={model} />, onShow: model.activate, startByItself: model.startByItself,
  }
}
