/*
 * These are the controls that narrow the list of a scan: up to four buttons that each pick one
 * value, and a sheet for searching by text. All of them write to the model's filter through
 * setFilter and read their state back from it. The buttons build on each other in the order of
 * pickedBy, so the options of one depend on what was picked in those before it. The search sheet
 * keeps its text to itself until it is applied.
 */
import { createSignal, Show, type JSX } from 'solid-js'
import { createStore } from 'solid-js/store'
import { iZOR } from '../../../database/iZOR'
import { bGetSetting } from '../../../database/settings'
import { Lang } from '../../../lang/lang'
import { Button, FormGroup, listgeneralOptions, Sheet, TextField } from '../../../ui'
import { allLines, isProductScan, scan } from './openScan'
import {
  categoriesIn,
  chainGroupsIn,
  filtered,
  isTextSet,
  noFilter,
  ratingsIn,
  type FilterOption,
  type ScanFilter,
} from './scanFilters'
import type { ScanLine } from './scanLine'
import type { ScanModel } from './scanModel'

/** Each offers what is left by those before it. */
const pickedBy = ['cActivityId', 'cActivityLegendId', 'categoryPath', 'cItemChainCodeGroupId'] as const
/**
 * Taken from the list itself, so that each picker has a place in the order and indexOf in leftFor
 * can't miss.
 */
type PickedBy = (typeof pickedBy)[number]

/**
 * The options are made from the lines that the earlier pickers leave, and anew for each press of
 * the button.
 */
interface Picker {
  id: string
  label: string
  by: PickedBy
  options: (lines: readonly ScanLine[]) => FilterOption[]
  isShown: () => boolean
}

const pickers = (model: ScanModel): Picker[] => [
  {
    id: 'ddScanActivity',
    label: Lang.trans('SCAN'),
    by: 'cActivityId',
    isShown: () => scan.results.length > 1,
    // The lines handed in are ignored: an activity can be picked even if none of its lines is
    // left.
    options: () => scan.results.map(({ cActivityId, name }) => ({ Id: cActivityId, name })),
  },
  {
    id: 'ddItemRating',
    label: Lang.trans('RATING'),
    by: 'cActivityLegendId',
    // Scans of other types show the ratings in any case; only a product scan depends on the
    // company's setting.
    isShown: () => !isProductScan() || iZOR.showRatingFilter(),
    options: ratingsIn,
  },
  {
    id: 'ddItemCategory',
    label: Lang.trans('CATEGORY'),
    by: 'categoryPath',
    isShown: () => true,
    options: (lines) => categoriesIn(lines, model.state.categories),
  },
  {
    id: 'ddItemChainCodeGroup',
    label: Lang.trans('GROUP'),
    by: 'cItemChainCodeGroupId',
    isShown: () => isProductScan() && bGetSetting('ShowScanChainCodeGroup'),
    options: chainGroupsIn,
  },
]

/**
 * For 'categoryPath', third in the order, the slice keeps the activity and the rating. Its own
 * field, the later ones and the search text stay as in noFilter, so a category already picked
 * doesn't reduce the offer to itself.
 */
function leftFor(by: PickedBy, filter: ScanFilter): ScanLine[] {
  const before = pickedBy.slice(0, pickedBy.indexOf(by)).map((field) => [field, filter[field]])
  return filtered(allLines(), { ...noFilter, ...Object.fromEntries(before) })
}

function PickerButton({ model, picker }: { model: ScanModel; picker: Picker }): JSX.Element {
  // The filter holds only an id or a path, so the name for the button is kept here. It shows only
  // while the filter is on; once that is reset elsewhere, the label comes back by itself.
  const [name, setName] = createSignal('')
  const { by, label } = picker
  const isOn = () => !!model.state.filter[by]
  async function pick(button: HTMLElement): Promise<void> {
    const left = picker.options(leftFor(by, model.state.filter)).map((option) => ({ ...option, sortfld: option.path }))
    // Id 0 without a path stands for no choice: the filter gets 0, or '' for the category, and
    // isOn takes both as off.
    const options: FilterOption[] = [{ Id: 0, name: Lang.trans('ALLSELECT') }, ...left]
    const choice = await listgeneralOptions({ title: label, options, by: button })
    // Only an array is a choice; after any other answer the filter stays as it was.
    if (!Array.isArray(choice)) return
    const [{ Id, name: chosen, path = '' }]: FilterOption[] = choice
    setName(chosen)
    // Categories are filtered by their path and the others by their id, although each option has
    // an Id.
    model.setFilter({ [by]: by === 'categoryPath' ? path : Id })
  }
  return (
    <Show when={picker.isShown()}>
      <span class="scanPicker" classList={{ isOn: isOn() }}>
        <Button id={picker.id} look="action" onPress={({ currentTarget }) => pick(currentTarget)}>
          <span class="grow">{isOn() ? name() : label}</span>
        </Button>
      </span>
    </Show>
  )
}

const noText = { name: '', code: '', H1: '' }

function CustomSearch({ model }: { model: ScanModel }): JSX.Element {
  const [isOpen, setOpen] = createSignal(false)
  // A copy, because a store writes into the object it is made from, and noText has to stay empty
  // for the reset.
  const [typed, setTyped] = createStore({ ...noText })
  const open = (): void => {
    const { name, code, H1 } = model.state.filter
    // Starts from the filter in force, so text that was typed and then cancelled doesn't turn up
    // again.
    setTyped({ name, code, H1 })
    setOpen(true)
  }
  const apply = (): void => {
    setOpen(false)
    model.setFilter({ ...typed })
  }
  // Takes effect at once, without Apply, and leaves the sheet open. Only the three text fields are
  // passed on, not those of the pickers.
  const reset = (): void => {
    setTyped(noText)
    model.setFilter(noText)
  }
  return (
    <>
      <Button
        id="btnScanSearch"
        look="action"
        icon="search"
        label={Lang.trans('Search')}
        badge={isTextSet(model.state.filter) && Lang.trans('ON')}
        onPress={open}
      />
      <Sheet title={Lang.trans('Search')} open={isOpen()} onClose={() => setOpen(false)}>
        <FormGroup note={Lang.trans('Select one of more filters from above.')}>
          <TextField label={Lang.trans('Name')} value={typed.name} onInput={(name) => setTyped({ name })}
            onEnter={apply} />
          <TextField label={Lang.trans('Item Code')} value={typed.code} onInput={(code) => setTyped({ code })}
            onEnter={apply} />
          <TextField label="H1" value={typed.H1} onInput={(H1) => setTyped({ H1 })} onEnter={apply} />
        </FormGroup>
        <footer class="sheetButtons">
          <Button look="action" onPress={() => setOpen(false)}>
            {Lang.trans('Cancel')}
          </Button>
          <Button look="action" onPress={reset}>
            {Lang.trans('Reset1')}
          </Button>
          <Button look="confirm" onPress={apply}>
            {Lang.trans('Apply')}
          </Button>
        </footer>
      </Sheet>
    </>
  )
}

export const ScanFilters = ({ model }: { model: ScanModel }): JSX.Element => (
  <>
    {pickers(model).map((picker) => (
      <PickerButton model={model} picker={picker} />
    ))}
    <CustomSearch model={model} />
  </>
)
