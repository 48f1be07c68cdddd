import { For, Show, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button, List, ListRow, Page } from '../../ui'
import type { AdHocEntry } from '../activities/adHocData'
import { createAdHoc, type AdHocModel } from './adHocModel'
import type { AdHocScreen } from './screens'

const Answers = (props: { entry: AdHocEntry }): JSX.Element => (
  <span class="sub adHocAnswers">
    <For each={props.entry.answers}>{({ question, answer }) => <span>{question} <b>{answer}</b></span>}</For>
  </span>
)

const AdHocView = ({ model }: { model: AdHocModel }): JSX.Element => (
  <Page
    bottom={
      <Show when={!model.list.isReadOnly}>
        <Button look="action" onPress={() => model.open()}>
          {Lang.trans('New')}
        </Button>
      </Show>
    }>
    <List id="adHocList" each={model.list.entries} empty={Lang.trans('no_rec_fnd')}>
      {(entry) => (
        <ListRow onPress={() => model.open(entry)}>
          <span class="main">{entry.name}</span>
          <Answers entry={entry} />
        </ListRow>
      )}
    </List>
  </Page>
)

export function frmActivityAdHoc(): AdHocScreen {
  const model = createAdHoc()
  return { id: 'ActivityAdHoc', view: () => <AdHocView model={model} />, initActivityAdHoc: model.initActivityAdHoc }
}
