/*
 * Builds the screen on which a customer's commitment is taken, with one tab for the products of
 * the vendor on show, one for notes and mail, and a summary with the button to sign. The views
 * read the shared commitment store directly, so a new quantity shows in the offer and in the
 * summary alike. Typed text and the mail switch are written straight to the store, while
 * quantities, pictures, vendors, suppliers and signatures go through the model. One model is made
 * for each screen and shared by its view and its hooks.
 */
import { createMemo, createResource, createSignal, Match, Show, Switch, type JSX } from 'solid-js'
import { formatPrice, formatUPC } from '../../../database/formats'
import { GetSetting } from '../../../database/settings'
import { device } from '../../../framework/environment'
import { Lang, type Phrase } from '../../../lang/lang'
import { main } from '../../../shell/main'
import {
  Button, ColumnList, FormGroup, MailField, Page, PickField, Segmented, startsAtTop, SwitchField, TextArea,
  TextField, type Column,
} from '../../../ui'
import { PictureButton } from '../../products/ProductPicture'
import { CHECKED } from '../lines'
import type { CommitmentScreen } from '../screens'
import { marginOf, type CommitmentLine } from './commitment'
import { createCommitment, type CommitmentModel } from './commitmentModel'
import { isMissed, isSent, recipients } from './commitmentSaving'
import '../lineValue.css'
import './commitments.css'
import { commitment, committedLines, note, offeredLines, setCommitment, type CommitmentTab } from './openCommitment'

/** The template of companies that sell by the pack, and not by what their customers earn. */
const PACKS = '2'
/**
 * An unknown price stays blank, so that it cannot be taken for a price of 0, which is formatted
 * like any other.
 */
const price = (amount: number | null): string => (amount === null ? '' : formatPrice(amount))

/** Below the product on a phone, where no heading says what it is. */
const named = (phrase: Phrase) =>
  ({ heading: Lang.trans(phrase), phone: 2, phoneText: `${Lang.trans(phrase)} {}` }) as const

/**
 * Both lists take their columns from here, so a change shows in the offer and in the summary. The
 * template decides between the size of the pack on one side and retail price and margin on the
 * other; they are never shown together.
 */
function columnsWith(model: CommitmentModel, hasPictures: boolean): Column<CommitmentLine>[] {
  const isInPacks = GetSetting('CommSurveyTemplateId') === PACKS
  // marginOf has no result where the cost or the retail price is missing. The check keeps
  // 'undefined%' out of the cell; a cost of 7 and a retail price of 8 give '13%'.
  const margin = (line: CommitmentLine): string => (marginOf(line) === undefined ? '' : `${marginOf(line)}%`)
  return [
    {
      heading: '',
      width: '3.5rem',
      phone: 1,
      isShown: hasPictures,
      // The whole line is handed to the model, since the pictures can go on from it to other
      // products and take quantities.
      cell: (line) => (
        <PictureButton imageName={line.imageName} name={line.details} onPress={() => model.showPicture(line)} />
      ),
    },
    {
      heading: Lang.trans('Product'),
      width: '3fr',
      phone: 1,
      isStrong: true,
      cell: ({ details, code, upcCode }) => (
        <>
          {details}
          <small class="commitmentCodes">
            {code} {formatUPC(upcCode)}
          </small>
        </>
      ),
    },
    { ...named('Cost'), width: '4.5rem', cell: ({ cost }) => price(cost) },
    { ...named('Pack_Size'), width: '4.5rem', isShown: isInPacks, cell: ({ packSize }) => packSize },
    { ...named('SRP'), width: '4.5rem', isShown: !isInPacks, cell: ({ retail }) => price(retail) },
    { ...named('GMP'), width: '3rem', isShown: !isInPacks, cell: margin },
    { ...named('Ship_Date'), width: '6rem', cell: ({ shipDate }) => shipDate },
    {
      heading: Lang.trans(device.isPhone ? 'Qty' : 'Quantity'),
      width: '5rem',
      phone: 1,
      isAtEnd: true,
      // A read-only commitment shows the bare quantity, and nothing for a line that was not taken.
      // Otherwise the cell is a button that opens the entry, captioned with the quantity or with
      // 'Qty'. A line taken back to 0 is still committed and shows its 0, so the test is
      // isCommitted and not the number.
      cell: (line) => (
        <span class="lineValue commitmentQuantity" classList={{ isOpen: !line.isCommitted }}>
          <Show when={!commitment.isReadOnly} fallback={line.isCommitted && line.resultValueDisplay}>
            <Button label={`${Lang.trans('Qty')} ${line.details}`} onPress={() => model.enterQuantity(line)}>
              {line.isCommitted ? line.resultValueDisplay : Lang.trans('Qty')}
            </Button>
          </Show>
        </span>
      ),
    },
  ]
}

interface LinesProps {
  model: CommitmentModel
  id: string
  each: CommitmentLine[]
  /**
   * Left out by the summary, which therefore has no column of pictures.
   */
  hasPictures?: boolean
  empty: string
}

/**
 * Each row carries the id of its survey line in data-line, the same id by which commit finds the
 * line.
 */
const Lines = (props: LinesProps): JSX.Element => (
  <ColumnList
    id={props.id}
    each={props.each}
    columns={() => columnsWith(props.model, !!props.hasPictures)}
    empty={props.empty}
    isGradual>
    {(cells, line) => (
      <div class="commitmentLine" data-line={line.cActivityDetailId}>
        {cells}
      </div>
    )}
  </ColumnList>
)

function Mail({ model }: { model: CommitmentModel }): JSX.Element {
  // An address that is there from the start counts as typed, so a wrong one is reported at once.
  // An empty field raises no complaint before the first input.
  const [isTyped, setTyped] = createSignal(commitment.notes.recipients !== '')
  // Other than the fields of Misc, the address stays open after the office has the result: a recap
  // can still be sent to somebody new then. Only the switch or a missed activity locks it.
  const isLocked = (): boolean => !commitment.sendsMail || isMissed()
  // recipients() gives nothing usable for an address such as 'anna@'. With the switch off no
  // address is needed, so none is wrong.
  const isWrong = (): boolean => commitment.sendsMail && isTyped() && !recipients()
  return (
    <>
      <SwitchField
        id="chkOrdEmailcm"
        label={Lang.trans('eMail_Order')}
        checked={commitment.sendsMail}
        onChange={(sendsMail) => setCommitment({ sendsMail })}
      />
      <MailField
        id="txtOrdEmailCom"
        label={Lang.trans('email')}
        placeholder={Lang.trans('ord_msg_7')}
        value={commitment.notes.recipients}
        disabled={isLocked()}
        onInput={(typed) => {
          // Set before the note, so the warning already applies to the first character; it goes as
          // soon as the address is complete.
          setTyped(true)
          note({ recipients: typed })
        }}>
        <Button
          id="bksrcord2"
          icon="addressbook"
          label={Lang.trans('Contacts')}
          disabled={isLocked()}
          onPress={model.pickAddress}
        />
      </MailField>
      <Show when={isWrong()}>
        <p class="wrong" role="alert">
          {Lang.trans('invalid_email')}
        </p>
      </Show>
    </>
  )
}

function Misc({ model }: { model: CommitmentModel }): JSX.Element {
  // Loaded anew whenever the tab is opened, because the tab's content is created then. Until the
  // list has arrived suppliers() is undefined and the field for the supplier is left out.
  const [suppliers] = createResource(model.getSuppliers)
  // What the office already has, or what was missed, can be read here but no longer changed.
  const isFinal = (): boolean => isSent() || isMissed()
  // The notes hold only the id of the supplier. The name is looked up in the list, and is empty
  // while the list is loading or when no id matches.
  const supplier = (): string => suppliers()?.find(({ Id }) => Id === commitment.notes.supplier)?.name.trim() ?? ''
  return (
    <div class="stack">
      <FormGroup>
        <TextField
          id="txtordRefnumcom"
          label={Lang.trans('RefNo')}
          value={commitment.notes.refNumber}
          disabled={isFinal()}
          onInput={(refNumber) => note({ refNumber })}
        />
        <Mail model={model} />
        <Show when={suppliers()?.length}>
          <PickField
            id="ddCommDist"
            label={Lang.trans('Supplier')}
            value={supplier()}
            disabled={isFinal()}
            onPress={() => model.chooseSupplier(suppliers()!)}
          />
        </Show>
      </FormGroup>
      <TextArea
        id="txtMemocom"
        label={Lang.trans('Notes')}
        value={commitment.notes.memo}
        disabled={isFinal()}
        onInput={(memo) => note({ memo })}
      />
    </div>
  )
}

/**
 * Look and check mark follow the signature in the store. A changed quantity empties it, and the
 * button asks for a new one again.
 */
const SignatureButton = ({ model }: { model: CommitmentModel }): JSX.Element => (
  <Button
    id="btnSignCommitment"
    look={commitment.signature ? 'action' : 'confirm'}
    icon="commitment"
    onPress={model.askSignature}>
    {commitment.signature && `${CHECKED} `}
    {Lang.trans(device.isPhone ? 'Sign' : 'Signature')}
  </Button>
)

/**
 * Taking the model out of the props gives up Solid's tracking of it, which does no harm here, as a
 * screen keeps the same model for as long as it lives.
 */
function CommitmentView({ model }: { model: CommitmentModel }): JSX.Element {
  const tabs = (): { value: CommitmentTab; label: string }[] => [
    { value: 'survey', label: Lang.trans('Survey') },
    { value: 'misc', label: Lang.trans('Misc') },
    { value: 'summary', label: Lang.trans('Summary') },
  ]
  // Both lists are filtered from all lines, so they are memos: the filter runs again when the
  // lines or the offer change, and not at each reading.
  const offered = createMemo(offeredLines)
  const committed = createMemo(committedLines)
  return (
    <Page
      top={
        commitment.tab === 'survey' && (
          <Button id="btnVendor" look="action" onPress={({ currentTarget }) => model.chooseOffer(currentTarget)}>
            {commitment.offer?.name ?? Lang.trans('Vendor')}
          </Button>
        )
      }
      bottom={
        <div class="commitmentBar">
          <Show when={commitment.tab === 'summary'}>
            <SignatureButton model={model} />
          </Show>
          <Segmented
            id="commitmentTabs"
            label={Lang.trans('Survey')}
            options={tabs()}
            value={commitment.tab}
            onChange={(tab) => model.showTab(tab as CommitmentTab)}
          />
        </div>
      }>
      <Switch>
        <Match when={commitment.tab === 'survey'}>
          <div ref={startsAtTop(() => commitment.offer)}>
            <Lines
              model={model}
              id="commitmentOffer"
              each={offered()}
              hasPictures
              empty={Lang.trans('choose_vendor')}
            />
          </div>
        </Match>
        <Match when={commitment.tab === 'misc'}>
          <Misc model={model} />
        </Match>
        <Match when={commitment.tab === 'summary'}>
          <Lines model={model} id="commitmentSummary" each={committed()} empty={Lang.trans('no_rec_fnd')} />
        </Match>
      </Switch>
    </Page>
  )
}

/**
 * The model is made here and not in the view, because the hooks of the screen, such as resume,
 * need the same one that the view shows.
 */
export function frmActivityCommSurvey(): CommitmentScreen {
  const model = createCommitment()
  return {
    id: 'CommitmentSurvey',
    // A function, so that the components are created when the screen is rendered.
    view: () => <CommitmentView model={model} />,
    onShow: () => main().showThirdButton(Lang.trans('Menu'), model.showMenu),
    // The answer is the same on all three tabs.
    scans: () => 'refused',
    initActivityCommSurvey: model.initActivityCommSurvey,
    resume: model.resume,
  }
}
