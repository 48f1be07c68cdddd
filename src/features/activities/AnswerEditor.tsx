import { For, onMount, Show, type Component, type JSX } from 'solid-js'
import { Dynamic } from 'solid-js/web'
import { Lang, withColon } from '../../lang/lang'
import { Button, Pager, runAction, Sheet, TextArea, typesNumber } from '../../ui'
import { kindOf, type Control, type EditorControl } from './answerKinds'
import type { Answering } from './answering'
import type { Question } from './lines'
import { opened } from './openActivity'

/** What the customer's last results said, and how the answer is meant. */
function Earlier(props: { question: Question }): JSX.Element {
  const answers = () => [
    props.question.resultValueDisplayH1,
    props.question.resultValueDisplayH2,
    props.question.resultValueDisplayH3,
  ]
  return (
    <dl class="earlierAnswers">
      <Show when={answers()[0]}>
        <For each={answers()}>
          {(answer, index) => (
            <Show when={answer}>
              <dt>{withColon(`${Lang.trans('History')} ${index() + 1}`)}</dt>
              <dd>{answer}</dd>
            </Show>
          )}
        </For>
      </Show>
      <Show when={props.question.legendname}>
        <dt>{Lang.label('Comments')}</dt>
        <dd>{props.question.legendname}</dd>
      </Show>
    </dl>
  )
}

interface Asked {
  model: Answering
  question: Question
}

const YesNo = ({ model, question }: Asked): JSX.Element => (
  <div class="yesNo choices">
    <Button id="btnYes" look="confirm" isChosen={question.resultValue === 1} onPress={() => model.answer(1)}>
      {Lang.trans('Yes')}
    </Button>
    <Button id="btnNo" look="danger" isChosen={question.resultValue === 0} onPress={() => model.answer(0)}>
      {Lang.trans('No')}
    </Button>
  </div>
)

/** Whoever comes to the question types at once. */
const focus = (field: HTMLElement): void => onMount(() => field.focus())

function NumberEntry({ model, question }: Asked): JSX.Element {
  return (
    <label class="box numberEntry">
      <input
        ref={(field) => { typesNumber()(field); focus(field) }}
        id="txtkeypadHDisplay"
        type="text"
        enterkeyhint="next"
        autocomplete="off"
        aria-label={question.details}
        value={opened.editor.entry}
        onInput={({ currentTarget }) => model.type(currentTarget.value)}
      />
    </label>
  )
}

/** The office keeps no more characters. */
const LONGEST_ANSWER = 512

function TextEntry({ model, question }: Asked): JSX.Element {
  let place!: HTMLDivElement
  onMount(() => place.querySelector('textarea')?.focus())
  return (
    <div ref={place} class="textEntry" classList={{ short: kindOf(question).isShort }}>
      <TextArea
        id="txtActDetComments"
        label={Lang.trans('Comments')}
        value={opened.editor.entry}
        maxLength={LONGEST_ANSWER}
        onInput={model.type}
      />
    </div>
  )
}

const controls: Record<EditorControl, Component<Asked>> = { yesNo: YesNo, number: NumberEntry, text: TextEntry }

/** One question after the other, each with the control that its answer needs. */
export function AnswerEditor({ model }: { model: Answering }): JSX.Element {
  const { current } = model
  const entryOf = (question: Question) =>
    (controls as Partial<Record<Control, Component<Asked>>>)[kindOf(question).control]
  /** The Enter key stores, as the button does; with Shift it begins a new line. */
  const onKeyDown = (event: KeyboardEvent): void => {
    if (event.key !== 'Enter' || event.shiftKey || !(event.target as Element).matches('input, textarea')) return
    event.preventDefault()
    // Held down, it would answer the next question as well.
    if (!event.repeat) runAction(() => model.answer())
  }
  return (
    <Sheet
      id="ActivityDetailEdit"
      title={Lang.trans('Survey')}
      full
      open={opened.editor.isOpen && !!current()}
      onClose={model.putAside}>
      <div class="answerEditor" data-layer={current()?.cActivityDetailId} onKeyDown={onKeyDown}>
        <Show when={current()?.cActivityDetailId} keyed>
          <div class="asked">
            {/* Not a button: what is typed or scanned right now was meant for the question before. */}
            <h3 id="actquestion" ref={kindOf(current()!).isTapped ? focus : undefined} tabIndex={-1}>
              {current()!.details}
            </h3>
            <Earlier question={current()!} />
            <Dynamic component={entryOf(current()!)} model={model} question={current()!} />
          </div>
        </Show>
        {/* The field keeps the focus: whoever is told of a wrong number types the right one at once. */}
        <footer onMouseDown={(event) => event.preventDefault()}>
          <Button look="action" onPress={model.cancel}>
            {Lang.trans('Cancel')}
          </Button>
          <Pager
            title={`${opened.lines.indexOf(current()!) + 1} ${Lang.trans('of')} ${opened.lines.length}`}
            isFirst={current() === opened.lines[0]}
            isLast={false}
            onTurn={model.turn}
          />
          <Button
            look="confirm"
            disabled={!!current() && kindOf(current()!).isTapped}
            onPress={() => model.answer()}>
            {Lang.trans('Done')}
          </Button>
        </footer>
      </div>
    </Sheet>
  )
}
