/*
 * Draws the list of things found in a survey, with their answers, an index of letters beside it
 * and a button for a new entry below. The order, the opening of an entry and the read-only state
 * come from the ad hoc model, which is made once for the card. List headings and index use the
 * same letterOf, so that they agree.
 */
import { createMemo, For, Show, type JSX } from 'solid-js'
import { Lang } from '../../lang/lang'
import { Button, List, ListRow, Page } from '../../ui'
import type { AdHocEntry } from '../activities/adHocData'
import { createAdHoc, letterOf, type AdHocModel } from './adHocModel'
import type { AdHocScreen } from './screens'
import './visits.css'

const Answers = (props: { entry: AdHocEntry }): JSX.Element => (
  <span class="sub adHocAnswers">
    <For each={props.entry.answers}>{({ question, answer }) => <span>{question} <b>{answer}</b></span>}</For>
  </span>
)

/** Each letter leads to its first entry. */
const LetterIndex = (props: { letters: string[] }): JSX.Element => (
  <nav class="letterIndex">
    <For each={props.letters}>
      {(letter, index) => (
        <Button onPress={() => document.querySelectorAll('#adHocList .listLetter')[index()].scrollIntoView()}>
          {letter}
        </Button>
      )}
    </For>
  </nav>
)

function Entries({ model }: { model: AdHocModel }): JSX.Element {
  // A Set keeps the order of first appearance, and the entries are already sorted by letter. So
  // aare, alp, Aebi and Bio give a, A, B, and the third button finds the third heading; the index
  // works by position alone.
  const letters = createMemo(() => [...new Set(model.list.entries.map(letterOf))])
  // With one letter or none, both the headings and the index are left out.
  const hasLetters = (): boolean => letters().length > 1
  return (
    <div class="indexed">
      <List id="adHocList" each={model.list.entries} groupOf={hasLetters() ? letterOf : undefined}
        empty={Lang.trans('no_rec_fnd')}>
        {(entry) => (
          <ListRow onPress={() => model.open(entry)}>
            <span class="main">{entry.name}</span>
            <Answers entry={entry} />
          </ListRow>
        )}
      </List>
      <Show when={hasLetters()}><LetterIndex letters={letters()} /></Show>
    </div>
  )
}

/**
 * A read-only survey loses the button for new entries, but its entries can still be pressed; open
 * passes the read-only state on.
 */
const AdHocView = ({ model }: { model: AdHocModel }): JSX.Element => (
  <Page
    bottom={!model.list.isReadOnly && (
      <Button look="action" onPress={() => model.open()}>{Lang.trans('New')}</Button>
    )}>
    <Entries model={model} />
  </Page>
)

export function frmActivityAdHoc(): AdHocScreen {
  const model = createAdHoc()
  return { id: 'ActivityAdHoc', view: () => <AdHocView model={model} />, initActivityAdHoc: model.initActivityAdHoc }
}
