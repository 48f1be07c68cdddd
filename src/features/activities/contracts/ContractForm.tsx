/*
 * Shows a generated contract on the full screen and lays a button over each open field of its PDF
 * pages. A button reads its entry from the model and hands its field back to the model when
 * pressed, to be written, signed or ticked; others store the contract or lead to another field.
 * The fields come from opened.signing, while the model's form decides whether the screen is open
 * and which file it shows. Places are given in percent of the page, so the buttons keep to it at
 * any size.
 */
import { For, onMount, Show, type JSX } from 'solid-js'
import { reportProblem } from '../../../framework/problems'
import { DOUBLE_TAP } from '../../../framework/pause'
import { Lang } from '../../../lang/lang'
import { PdfPages, type PageSize } from '../../../shell/fileViewer/PdfPages'
import { ZoomArea } from '../../../shell/fileViewer/ZoomArea'
import '../../../shell/fileViewer/fileViewer.css'
import { Button, runAction } from '../../../ui'
import { FullScreen } from '../../../ui/FullScreen'
import { opened } from '../openActivity'
import type { ContractModel } from './contractModel'
import './contracts.css'
import type { Box, FieldKind, PlacedField } from './fieldMap'
import { pictureOf } from './inkText'
import { isOpen, tickBox } from './signing'

/**
 * Field sets this id and leadTo looks for it, so both have to build it here.
 */
const elementId = (field: number): string => `contractField${field}`

/** Whoever presses a button on the form is led to the field that it names. */
function leadTo({ leadsTo }: PlacedField): void {
  const field = document.getElementById(elementId(leadsTo))
  // Nothing happens if the named field is not on the page.
  field?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  // The focus would otherwise jump to the field at once and spoil the smooth scrolling.
  field?.focus({ preventScroll: true })
}

/** What a tap on a field does. */
const presses: Record<FieldKind, (model: ContractModel, field: PlacedField) => unknown> = {
  text: (model, field) => model.write(field),
  sign: (model, field) => model.sign(field),
  confirm: (model, field) => model.tick(field),
  button: (_, field) => leadTo(field),
  savebutton: (model) => model.store(),
}

/**
 * A place at 150 on a page 600 wide begins at 25%.
 */
const percent = (part: number, whole: number): string => `${(100 * part) / whole}%`

/** As it will stand in the stored file: a long text in smaller letters. */
const drawn: Partial<Record<FieldKind, (field: PlacedField, entry: string) => string>> = {
  // The entry is drawn with the measures of its field, so the reader sees how the text will fit.
  text: (field, text) => pictureOf({ ...field, text }),
  // The entry of a signature is already a picture and can be the source of the image as it is.
  sign: (_, drawing) => drawing,
}

const placeOf = ({ x, y, width, height }: Box, page: PageSize): JSX.CSSProperties => ({
  left: percent(x, page.width),
  top: percent(y, page.height),
  width: percent(width, page.width),
  height: percent(height, page.height),
})

function Field(props: { model: ContractModel; field: PlacedField; page: PageSize }): JSX.Element {
  // Read only once, as a button keeps its field and page. The entry is a function, so it still
  // follows the store.
  const { model, field, page } = props
  const entry = (): string => model.entryOf(field)
  const isButton = field.kind === 'button' || field.kind === 'savebutton'
  // A tick is given its own box within the field, and a button keeps to its label where it has
  // one. Other fields fill their whole place.
  const box = field.kind === 'confirm' ? tickBox(field) : isButton ? (field.label ?? field) : field
  // Shown as long as there is no entry. A text field has no prompt and stays blank.
  const prompt = field.kind === 'sign' ? Lang.trans('Sign') : isButton ? field.text || Lang.trans('Save') : ''
  // Lies far enough back that the very first tap can never count as a second one, even at a time
  // stamp of 0.
  let pressed = -DOUBLE_TAP
  /** An impatient finger neither takes its cross away again, nor enlarges the page. */
  function pressOnce({ timeStamp }: Event): void {
    const isSecond = timeStamp - pressed < DOUBLE_TAP
    // Ignored taps are remembered, too, so a whole run of quick taps acts only once.
    pressed = timeStamp
    if (!isSecond) runAction(() => presses[field.kind](model, field))
  }
  // The letters are measured in cqw, hundredths of the container's width, and so grow with the
  // page: size 12 on a page 600 wide gives 2cqw. A missing size counts as 12, and no letter is
  // larger than its box is high.
  return (
    // On the pages of a contract a second tap means something else.
    // oxlint-disable-next-line house/toolkit-buttons
    <button
      type="button"
      id={elementId(field.id)}
      class={`contractField ${isButton ? 'press' : field.kind}`}
      classList={{ filled: !!entry(), required: field.isRequired }}
      style={{
        ...placeOf(box, page),
        'font-size': `${(100 * Math.min(field.fontSize || 12, box.height)) / page.width}cqw`,
      }}
      aria-label={[field.name || prompt, field.kind === 'text' ? entry() : field.kind === 'confirm' && field.text]
        .filter(Boolean)
        .join(': ')}
      aria-pressed={field.kind === 'confirm' ? !!entry() : undefined}
      onDblClick={(event) => event.stopPropagation()}
      onClick={pressOnce}>
      <Show when={entry() && drawn[field.kind]?.(field, entry())} fallback={entry() || prompt}>
        {(picture) => <img src={picture()} alt="" draggable={false} />}
      </Show>
    </button>
  )
}

/** An amendment stands behind pages that were signed before. Its reader begins here. */
function Beginning(): JSX.Element {
  let place!: HTMLSpanElement
  // Waits until the span is in the document, and scrolls to its parent, since the span itself is
  // empty.
  onMount(() => place.parentElement!.scrollIntoView())
  return <span ref={place} />
}

/**
 * With fields on pages 3 and 4 this is 3. Without fields Math.min gives Infinity, which is the
 * number of no page, so nothing is scrolled.
 */
const firstPage = (): number => Math.min(...(opened.signing?.fields ?? []).map(({ page }) => page))

/** A filled contract as it will be stored: what is read here is what is signed. */
export const ContractForm = ({ model }: { model: ContractModel }): JSX.Element => (
  <FullScreen
    id="ContractForm"
    open={!!model.form()}
    title={model.form()?.title ?? ''}
    buttons={
      <Button look="confirm" onPress={model.store}>
        {Lang.trans('Save')}
      </Button>
    }
    onClose={model.close}>
    <div class="fileViewer">
      <ZoomArea class="pdf">
        <div class="pages">
          <PdfPages
            file={model.form()!.file}
            onFailure={reportProblem}
            over={(number, size) => (
              <>
                <Show when={number > 1 && number === firstPage()}>
                  <Beginning />
                </Show>
                <For each={opened.signing?.fields.filter((field) => isOpen(field) && field.page === number)}>
                  {(field) => <Field model={model} field={field} page={size} />}
                </For>
              </>
            )}
          />
        </div>
      </ZoomArea>
    </div>
  </FullScreen>
)
