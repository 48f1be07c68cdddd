/*
 * Lets the user narrow from chain to location to rack and lists the products authorised there, by
 * page or by manufacturer. One store per card holds the choices, the options of each picker and
 * the products. Choosing a step clears what was chosen after it and then asks the database for
 * what follows, so the steps have to be taken in order. The pickers and columns read that store
 * through the model, and showing the card runs its activate.
 */
import { createSignal, Show, type JSX } from 'solid-js'
import { createStore } from 'solid-js/store'
import { formatPrice, formatUPC } from '../../../database/formats'
import { iZOR } from '../../../database/iZOR'
import { isCatalogEnabled } from '../../../device/features'
import { handleRequest } from '../../../framework/commands'
import { load } from '../../../framework/zorRovo'
import { Lang } from '../../../lang/lang'
import {
  Badge,
  Button,
  ColumnList,
  createRequests,
  listgeneralOptions,
  Page,
  Pager,
  type Card,
  type Column,
} from '../../../ui'
import { PictureButton } from '../../products/ProductPicture'
import '../scans/scan.css'
import { pageOf, pagesOf, scanPageSize } from '../scans/scanFilters'
import type { AuthorizedProduct, Choice } from './gridData'

/**
 * An Id of 0 is falsy, so a test such as `state.rack.Id` asks whether anything is chosen. One
 * object serves several fields, which works because choices are replaced whole and never written
 * into.
 */
const none: Choice = { Id: 0, name: '' }

/** Looks up what a chain wants on a rack: chain, place and kind of rack, one after the other. */
function createBrowser() {
  const { ask } = createRequests()
  const [state, setState] = createStore({
    grids: [] as Choice[],
    locations: [] as Choice[],
    racks: [] as Choice[],
    grid: none,
    location: none,
    rack: none,
    manufacturer: none,
    products: [] as AuthorizedProduct[],
    page: 1,
  })
  // Each chooser spreads this into its first write, so products, page and manufacturer of the
  // former rack go together.
  const nothing = { products: [] as AuthorizedProduct[], manufacturer: none, page: 1 }
  /** Those of one manufacturer stand in one list. */
  const rows = (): AuthorizedProduct[] => {
    // An Id of 0 means no manufacturer, and then the products come by page. Otherwise the filter
    // runs over the products of the whole rack, not just over the page on show.
    const { Id } = state.manufacturer
    return Id
      ? state.products.filter(({ manufacturerId }) => manufacturerId === Id)
      : pageOf(state.products, state.page, scanPageSize())
  }
  // Counts all products even while a manufacturer is chosen, so the pager can stay and turning it
  // leads back to the paged list.
  const pages = (): number => pagesOf(state.products.length, scanPageSize())
  // The Map keeps one entry per Id, in order of first appearance, and products without a
  // manufacturer add nothing. Manufacturer ids 7, 0, 7, 3 give the choices 0, 7, 3, where the
  // leading 0 undoes the filter.
  const manufacturers = (): Choice[] => [
    { Id: 0, name: Lang.trans('SELECTTXT') },
    ...new Map(
      state.products.flatMap(({ manufacturerId: Id, manufacturer: name }) => (Id ? [[Id, { Id, name }]] : [])),
    ).values(),
  ]

  // The Id names a rack at its place within a grid, so neither chain nor location has to be sent
  // along.
  async function chooseRack(rack: Choice): Promise<void> {
    // Empties the list before the read, so the former rack's products never stand under the new
    // rack's name while the answer is awaited.
    setState({ ...nothing, rack })
    setState({ products: await ask(() => handleRequest('getItemRetailRackItemXref', rack.Id)) })
  }
  async function chooseLocation(location: Choice): Promise<void> {
    setState({ ...nothing, location, rack: none })
    // The chain comes from the state and not from the caller: the location picker has nothing to
    // offer until a chain has been chosen.
    const racks = await ask(() => handleRequest('getItemRetailRack', { grid: state.grid.Id, location: location.Id }))
    setState({ racks })
    // A single rack leaves nothing to choose, so its products are read at once. With none or
    // several, the list stays empty until the user picks one.
    if (racks.length === 1) await chooseRack(racks[0])
  }
  async function chooseGrid(grid: Choice): Promise<void> {
    // Without options the rack picker is disabled, so emptying `racks` keeps a rack of the former
    // chain from being chosen before the new location is.
    setState({ ...nothing, grid, location: none, rack: none, racks: [] })
    setState({ locations: await ask(() => handleRequest('getItemRetailLocation', grid.Id)) })
  }
  /** With the others of the list. */
  async function showPicture(product: AuthorizedProduct): Promise<void> {
    ;(await load('ProductCatalog')).initCatalog({ products: rows(), first: product })
  }

  async function activate(): Promise<void> {
    // Showing the card again with a rack chosen reads its products afresh, which also goes back to
    // page 1 and drops the manufacturer. Without a rack only the chains are read, and a chain or
    // location already chosen stays.
    if (state.rack.Id) return chooseRack(state.rack)
    setState({ grids: await ask(() => handleRequest('getItemRetailAuthGrid', {})) })
  }
  return {
    state,
    rows,
    pages,
    manufacturers,
    chooseGrid,
    chooseLocation,
    chooseRack,
    activate,
    showPicture,
    // The page is kept, so undoing the filter shows the page that was open before.
    chooseManufacturer: (manufacturer: Choice): void => setState({ manufacturer }),
    // The manufacturer has to go, since the page has no effect on a filtered list. No bounds are
    // checked here: the view tells the pager through isFirst and isLast where the ends are.
    turnPage: (step: 1 | -1): void => setState({ page: state.page + step, manufacturer: none }),
  }
}

type Browser = ReturnType<typeof createBrowser>

/**
 * Being a function, it looks up the headings and the isShown switches when the list asks for its
 * columns, not when the module loads.
 */
const columns = (model: Browser): Column<AuthorizedProduct>[] => [
  {
    heading: '',
    width: '3rem',
    phone: 1,
    isShown: isCatalogEnabled(),
    // Pressing the picture hands over the product, and showPicture adds the rows on show: one
    // page, or one manufacturer's products.
    cell: (product) => (
      <PictureButton imageName={product.imageName} name={product.name} onPress={() => model.showPicture(product)} />
    ),
  },
  {
    heading: Lang.trans('Product'),
    width: '3fr',
    phone: 1,
    isStrong: true,
    cell: ({ name, isNew }) => (
      <>
        {name}
        <Show when={isNew === 1}>
          {' '}
          <Badge tone="green">{Lang.trans('New')}</Badge>
        </Show>
      </>
    ),
  },
  {
    heading: Lang.trans('Manufacturer'),
    width: '1fr',
    phone: 3,
    isBelow: true,
    cell: ({ manufacturer }) => manufacturer,
  },
  {
    heading: Lang.trans('Price'),
    width: '5rem',
    phone: 1,
    isAtEnd: true,
    isShown: iZOR.showAuthGridPrice(),
    cell: ({ price }) => formatPrice(price),
  },
  { heading: Lang.trans('Code'), width: '4.5rem', phone: 2, cell: ({ code }) => code },
  { heading: Lang.trans('UPC'), width: '8.5rem', phone: 2, isBelow: true, cell: ({ upcCode }) => formatUPC(upcCode) },
  {
    heading: Lang.trans('Shelf'),
    width: '2.5rem',
    phone: 3,
    phoneText: `${Lang.label('Shelf')} {}`,
    // A shelf of 0 gives an empty text, not a zero.
    cell: ({ row }) => row || '',
  },
  {
    heading: Lang.trans('Location'),
    width: '3.5rem',
    phone: 3,
    phoneText: `${Lang.label('Location')} {}`,
    isBelow: true,
    // The position counts only together with a shelf: row 0 with col 5 gives nothing, row 2 with
    // col 5 gives 5.
    cell: ({ row, col }) => (row ? col : ''),
  },
  {
    heading: Lang.trans('CasePack'),
    width: '4rem',
    phone: 2,
    phoneText: `${Lang.label('CasePack')} {}`,
    isAtEnd: true,
    cell: ({ packSize }) => packSize,
  },
]

interface PickerProps {
  id: string
  label: string
  chosen: Choice
  options: readonly Choice[]
  /**
   * The result may be anything, so both the async choosers and the plain setter for the
   * manufacturer fit; it is awaited either way.
   */
  onChoose: (choice: Choice) => unknown
}

/**
 * Shows the chosen name, or the title while the Id is 0. It is disabled while there are no
 * options, and that is what keeps chain, location and rack in order.
 */
function Picker(props: PickerProps): JSX.Element {
  // Worked out once per picker; there is no setter, so a label that changed later would not show.
  const [title] = createSignal(props.label.toUpperCase())
  async function choose(by: HTMLElement): Promise<void> {
    // The options are copied because the prop is a readonly array.
    const choice = await listgeneralOptions({ title: title(), options: [...props.options], by })
    // Anything but an array leaves the former choice as it was; of an array only the first entry
    // counts.
    if (Array.isArray(choice)) await props.onChoose(choice[0])
  }
  return (
    <span class="scanPicker" classList={{ isOn: props.chosen.Id > 0 }}>
      <Button
        id={props.id}
        look="action"
        disabled={!props.options.length}
        onPress={({ currentTarget }) => choose(currentTarget)}>
        <span class="grow">{props.chosen.Id ? props.chosen.name : title()}</span>
      </Button>
    </span>
  )
}

/** The products that chains have authorised for their racks. */
export function frmRetailAuthGrid(): Card {
  // Made once per card and outside the view, so the choices outlive a view that is rendered anew.
  const model = createBrowser()
  const { state } = model
  const View = (): JSX.Element => (
    <Page
      top={
        <div class="scanTools">
          <Picker
            id="btnAuthGrid"
            label={Lang.trans('Chain')}
            chosen={state.grid}
            options={state.grids}
            onChoose={model.chooseGrid}
          />
          <Picker
            id="btnRetailLoc"
            label={Lang.trans('Location')}
            chosen={state.location}
            options={state.locations}
            onChoose={model.chooseLocation}
          />
          <Picker
            id="btnRetailRack"
            label={Lang.trans('Rack')}
            chosen={state.rack}
            options={state.racks}
            onChoose={model.chooseRack}
          />
          <Picker
            id="btnManufacturer"
            label={Lang.trans('Manufacturer')}
            chosen={state.manufacturer}
            options={state.products.length ? model.manufacturers() : []}
            onChoose={model.chooseManufacturer}
          />
        </div>
      }
      bottom={
        model.pages() > 1 && (
          <Pager
            title={`${state.page} ${Lang.trans('of')} ${model.pages()}`}
            isFirst={state.page === 1}
            isLast={state.page === model.pages()}
            onTurn={model.turnPage}
          />
        )
      }>
      <ColumnList
        id="retailAuthList"
        each={model.rows()}
        columns={() => columns(model)}
        empty={state.rack.Id ? Lang.trans('no_rec_fnd') : ''}>
        {(cells) => <div class="scanRow">{cells}</div>}
      </ColumnList>
    </Page>
  )
  return { id: 'RetailAuthGrid', view: View, onShow: model.activate }
}
