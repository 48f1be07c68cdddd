/*
 * Shows the questions of the opened survey as a list, with answers, earlier answers and an
 * auditor's buttons as the situation requires. The lines come from the shared opened state, while
 * one model, created when the module loads, handles what the user does. Pressing a row passes its
 * question to the model's answering part, whose editor is mounted once below the list. The card
 * and the exported entry points use that same model, so a survey started through one appears in
 * the other.
 */
import { Match, Show, Switch, type JSX } from 'solid-js'
import { device, isBOJ } from '../../framework/environment'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import { Button, Icon, List, ListRow, Page, type Card } from '../../ui'
import { AnswerEditor } from './AnswerEditor'
import { kindOf, shownAnswer } from './answerKinds'
import { hasAudit, isChecked } from './auditing'
import { ContractForm } from './contracts/ContractForm'
import { isUnsignedContract } from './contracts/contractModel'
import { noteFinding, photographFinding } from './findings'
import { CHECKED, isRuledOut, type Question } from './lines'
import { isAdHoc, opened } from './openActivity'
import type { ActivityDetail } from './screens'
import './survey.css'
import { createSurvey, type Survey } from './surveyModel'

/** Longer answers don't fit beside their question, and stand below it. */
const LONGEST_MARK = 4
/**
 * "Anna" has four characters and stays beside its question; "13.55" has five and moves below.
 */
const isLong = (answer: string): boolean => answer.length > LONGEST_MARK

/** Auditors judge what they see, and look at earlier answers only to check these. */
const showsHistory = (): boolean => (isBOJ ? isChecked() : !device.isPhone)

/**
 * Both the mark and the text below start from this, so that they judge the same words.
 */
const answerOf = (question: Question): string => shownAnswer(question, question.resultValueDisplay)

/**
 * The first match wins, so the order counts: an ad hoc survey shows its answer in full even for a
 * file, and a kind without a control shows nothing here. Answer and mark are functions so that
 * Solid reads them again when the line changes.
 */
function Mark(props: { question: Question }): JSX.Element {
  const kind = () => kindOf(props.question)
  const answer = (): string => answerOf(props.question)
  // A long answer leaves only a check mark here; answerBelow supplies its words.
  const mark = (): string => (isLong(answer()) ? CHECKED : answer())
  return (
    <Switch
      fallback={
        <span class="answerMark" classList={{ open: !answer(), ruledOut: isRuledOut(props.question) }}>
          {mark()}
        </span>
      }>
      <Match when={isAdHoc()}>
        <span class="adHocAnswer">{answer()}</span>
      </Match>
      <Match when={kind().control === 'none'}>{null}</Match>
      <Match when={kind().file}>
        {(file) => (
          <span class="fileMark" classList={{ open: answer() !== CHECKED }}>
            <Icon name={file() === '.pdf' ? 'quote' : 'video'} />
          </span>
        )}
      </Match>
    </Switch>
  )
}

/**
 * Complements the mark, so that no answer appears in full twice. Ad hoc answers are already
 * complete there, which gives an empty text and no element. A kind without a control has no mark,
 * so its answer goes below whatever its length.
 */
function answerBelow(question: Question): string {
  const answer = answerOf(question)
  const standsBeside = isAdHoc() || (kindOf(question).control !== 'none' && !isLong(answer))
  return standsBeside ? '' : answer
}

/**
 * History and mark depend on the same conditions as their headings in SurveyView. Change them
 * together, or the columns no longer match.
 */
const QuestionRow = (props: { question: Question; onPress: () => unknown }): JSX.Element => (
  <ListRow onPress={props.onPress}>
    <span class="questionRow" classList={{ below: props.question.parentId > 0 }}>
      <span>
        <b>{props.question.details}</b>
        <Show when={answerBelow(props.question)}>{(answer) => <span class="wholeAnswer">{answer()}</span>}</Show>
      </span>
      <Show when={showsHistory()}>
        <span class="earlier">{shownAnswer(props.question, props.question.resultValueDisplayH1)}</span>
      </Show>
      <Show when={!isChecked()}>
        <Mark question={props.question} />
      </Show>
    </span>
  </ListRow>
)

/** What an auditor adds to an answer. Of several options each has its own, in their list. */
const AuditButtons = (props: { question: Question; onAudit: () => unknown; goBack: () => unknown }): JSX.Element => (
  <div class="auditButtons">
    <Button
      look={props.question.auditValueDisplay ? 'confirm' : 'action'}
      disabled={opened.isReadOnly}
      onPress={props.onAudit}>
      {Lang.trans('Audit')} {props.question.auditValueDisplay}
    </Button>
    <Show when={!kindOf(props.question).isMulti}>
      <Button icon="compose" label={Lang.trans('Note')} onPress={() => noteFinding(props.question)} />
      <Button icon="camera" label={Lang.trans('Take_Photo')}
        onPress={() => photographFinding(props.question, props.goBack)} />
    </Show>
  </div>
)

/**
 * The model may be destructured because it is the same object for the life of the page; props that
 * change would lose their updates in Solid.
 */
const SurveyView = ({ model }: { model: Survey }): JSX.Element => (
  <Page
    bottom={
      isUnsignedContract() && (
        <Button id="btnGenContract" look="confirm" onPress={model.contract.generateContract}>
          {Lang.trans('Generate')}
        </Button>
      )
    }>
    <div class="surveyHeader heading">
      <span>{Lang.trans('Question')}</span>
      <Show when={showsHistory()}>
        <span>{Lang.trans('History')}</span>
      </Show>
      <Show when={!isChecked()}>
        <span>{Lang.trans('Results')}</span>
      </Show>
    </div>
    <List id="activityDetailSurvey" each={opened.lines} empty={Lang.trans('gen_msg_30')}>
      {(question) => (
        <>
          <QuestionRow question={question} onPress={() => model.answering.open(question)} />
          <Show when={hasAudit(question)}>
            <AuditButtons
              question={question}
              onAudit={() => model.answering.audit(question)}
              goBack={model.show}
            />
          </Show>
        </>
      )}
    </List>
    <AnswerEditor model={model.answering} />
    <ContractForm model={model.contract} />
  </Page>
)

/**
 * There must be one instance only: a second one would leave the card showing a different model
 * from the one that was started.
 */
const model = createSurvey()

/**
 * The methods are handed over detached from the model, so they must not rely on "this".
 */
export const activityDetail: ActivityDetail = { initActivityDetail: model.initActivityDetail, resume: model.resume }

/**
 * The menu button is decided whenever the card is shown, so the opened state has to be set before
 * that. A read-only survey gets none.
 */
export const surveyCard: Card = {
  id: 'ActivityDetailSurvey',
  view: () => <SurveyView model={model} />,
  onShow: () => {
    if (!opened.isReadOnly) main().showThirdButton(Lang.trans('Menu'), model.showMenu)
  },
}
