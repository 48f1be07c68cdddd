import { For, Match, Show, Switch, type JSX } from 'solid-js'
import { Lang } from '../lang/lang'
import { Button, FormGroup, List, ListRow, Page, Segmented, Sheet, SwitchField, type Card } from '../ui'
import './setUp.css'
import { createSync } from './syncModel'
import { syncOptions } from './syncPlan'
import type { LogLine } from './syncRun'

type Model = ReturnType<typeof createSync>

/** Keeps the newest line in sight. */
const follow = (line: HTMLElement): void => queueMicrotask(() => line.scrollIntoView({ block: 'nearest' }))

const Log = (props: { lines: LogLine[] }): JSX.Element => (
  <div class="syncLog" role="log">
    <For each={props.lines}>{({ text, kind }) => <p ref={follow} class={kind}>{text}</p>}</For>
  </div>
)

const Options = ({ model }: { model: Model }): JSX.Element => (
  <div class="stack">
    <FormGroup>
      <For each={syncOptions}>
        {({ id, label, level }) => (
          <Show when={model.sync.options[id].shown}>
            <SwitchField id={id} label={`${'– '.repeat(level)}${Lang.trans(label)}`} checked={model.sync.options[id].ticked} onChange={(ticked) => model.tick(id, ticked)} />
          </Show>
        )}
      </For>
    </FormGroup>
  </div>
)

const Pending = ({ model }: { model: Model }): JSX.Element => (
  <List id="pendingList" each={model.sync.pending} empty={Lang.trans('no_rec_fnd')}>
    {(record) => (
      <ListRow pressed={model.isPicked(record)} onPress={() => model.pick(record)}>
        <div class="main"><span class="grow">{record.Company}</span><span>{record.Type}</span></div>
        <div class="sub"><span class="grow">[{record.cAccountId}] {record.Id} {record.name2}</span><span>{record.date}</span></div>
      </ListRow>
    )}
  </List>
)

function SyncView({ model }: { model: Model }): JSX.Element {
  const { sync } = model
  const tabs = (): { value: string; label: string }[] =>
    ['Options', 'Pending', 'Log'].map((tab) => ({
      value: tab, label: Lang.trans(tab) + (tab === 'Pending' && sync.pending.length ? ` (${sync.pending.length})` : ''),
    }))
  return (
    <Page
      top={<Segmented id="syncTabs" label={Lang.trans('Synchronize')} options={tabs()} value={sync.tab} onChange={model.showTab} />}
      bottom={<Button id="btnStartSync" look="confirm" icon="sync" onPress={model.SyncronizeData}>{model.startText()}</Button>}>
      <Switch fallback={<Log lines={sync.log} />}>
        <Match when={sync.tab === 'Options'}><Options model={model} /></Match>
        <Match when={sync.tab === 'Pending'}><Pending model={model} /></Match>
      </Switch>
      <Sheet id="syncLog" title={Lang.trans('Sync_Log')} full open={sync.showsLog} closeLabel={Lang.trans('Cancel')} onClose={model.closeLog}>
        <Log lines={sync.log} />
      </Sheet>
    </Page>
  )
}

export function frmSync(): Card {
  const model = createSync()
  return { id: 'Sync', view: () => <SyncView model={model} />, onShow: model.activate }
}
