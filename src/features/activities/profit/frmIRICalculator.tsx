/*
 * Lets the user put products into two columns, those to add and those to remove, and shows the
 * difference of what they sell. One store holds both columns and every action names the side it
 * works on, so a single column component serves for both. In each column a manufacturer is chosen
 * first, which loads its products; then one of these is chosen, and adding turns it into a line.
 * Totals and gain aren't kept but worked out from the lines whenever they are shown. Closing only
 * hides the window, so the lines are still there when it is opened again.
 */
import { createSignal, Show, type JSX } from 'solid-js'
import { createStore } from 'solid-js/store'
import { formatMoney, getCurrencySymbol } from '../../../database/formats'
import { handleRequest } from '../../../framework/commands'
import { fill } from '../../../framework/values'
import { Lang } from '../../../lang/lang'
import { BtnDeleteToggle, Button, createRequests, List, listgeneralOptions, renderOver } from '../../../ui'
import { FullScreen } from '../../../ui/FullScreen'
import { PictureButton } from '../../products/ProductPicture'
import { offered, withProduct, worthOf, type ProfitLine, type SoldProduct } from './profit'
import './profit.css'

interface Maker {
  Id: number
  name: string
}

/**
 * The lines may be of several manufacturers, while `products` are those of the one chosen last.
 * `chosen` is a product not yet added, and may still be of an earlier manufacturer.
 */
interface Side {
  maker?: Maker
  products: SoldProduct[]
  chosen?: SoldProduct
  lines: ProfitLine[]
}

/**
 * Makes new arrays at each call, so the sides share none. The keys without a value are written out
 * because the store merges what it is given: a key left out would keep its old value.
 */
const emptySide = (): Side => ({ maker: undefined, products: [], chosen: undefined, lines: [] })
type SideName = 'add' | 'remove'

/** What a store gains when it takes some products in place of others. Nothing of it is stored. */
function createCalculator() {
  const { ask } = createRequests()
  const [isOpen, setOpen] = createSignal(false)
  const [makers, setMakers] = createSignal<Maker[]>([])
  const [sides, setSides] = createStore<Record<SideName, Side>>({ add: emptySide(), remove: emptySide() })

  // The manufacturers are asked for once and kept; an empty list is asked for again at the next
  // opening. The window opens after the answer has come.
  async function show(): Promise<void> {
    if (!makers().length) setMakers(await ask(() => handleRequest('getManufacturers', { withMiscAmount: true })))
    setOpen(true)
  }

  // A list closed without a choice gives no array, and the column stays as it is. Manufacturer and
  // products are set together once the products are there, so the name never stands above another
  // one's products. Lines and chosen product aren't touched.
  async function chooseMaker(side: SideName, by: HTMLElement): Promise<void> {
    const choice = await listgeneralOptions({ title: Lang.trans('Manufacturer'), options: makers(), by })
    if (!Array.isArray(choice)) return
    const [maker] = choice
    setSides(side, { maker, products: await ask(() => handleRequest('getIRIProducts', maker.Id)) })
  }

  // Each option shows the price in place of the code, and carries the untouched product along so
  // that the line gets its real code. Amounts of 5, 6 and 7 sort as -7, -6, -5 in the column to
  // add, the best seller first, and as 5, 6, 7 in the other.
  async function chooseProduct(side: SideName, by: HTMLElement): Promise<void> {
    const { products, lines } = sides[side]
    const options = offered(products, lines).map((product) => ({
      ...product,
      code: formatMoney(product.sales),
      // What is to go is looked for among those that sell least.
      sortfld: side === 'add' ? -product.sales : product.sales,
      product,
    }))
    const choice = await listgeneralOptions({ title: Lang.trans('Product'), options, by })
    if (Array.isArray(choice)) setSides(side, { chosen: choice[0].product })
  }

  /** Of another manufacturer than the column's, nothing is added. */
  function canAdd(side: SideName): boolean {
    // False in three cases: nothing is chosen, the chosen product already has a line, or it isn't
    // among the products loaded now. With Butter chosen, a change to a manufacturer without it
    // turns the button off.
    const { products, lines, chosen } = sides[side]
    return offered(products, lines).some(({ Id }) => Id === chosen?.Id)
  }

  // Taking the choice away with the same change makes the button wait for another product.
  function add(side: SideName): void {
    const { chosen, lines } = sides[side]
    if (chosen && canAdd(side)) setSides(side, { lines: withProduct(lines, chosen), chosen: undefined })
  }

  // The Id is enough to find the line, as a product stands in a column only once. The same product
  // in the other column stays.
  const remove = (side: SideName, { Id }: ProfitLine): void =>
    setSides(side, 'lines', (lines) => lines.filter((line) => line.Id !== Id))

  function reset(): void {
    for (const side of ['add', 'remove'] as const) {
      setSides(side, { ...emptySide(), products: sides[side].products })
    }
  }

  return { isOpen, sides, show, close: () => setOpen(false), chooseMaker, chooseProduct, canAdd, add, remove, reset }
}

type Calculator = ReturnType<typeof createCalculator>

/**
 * A choice reads like `[$5.00] Flour`.
 */
const productText = (product?: SoldProduct): string =>
  product ? `[${formatMoney(product.sales)}] ${product.name}` : `-- ${Lang.trans('Product').toUpperCase()} --`

interface ColumnProps {
  model: Calculator
  side: SideName
  title: string
  /** What stands under the total. */
  children: JSX.Element
}

function ProfitColumn(props: ColumnProps): JSX.Element {
  const { model, side } = props
  // A function, so that what is shown reads the store anew and follows its changes. `side` can be
  // taken out of the props because it stays the same for a column.
  const state = (): Side => model.sides[side]
  return (
    <section class="profitColumn" aria-label={props.title}>
      <div class="profitChoice">
        <Button look="action" onPress={({ currentTarget }) => model.chooseMaker(side, currentTarget)}>
          <span class="grow">{state().maker?.name ?? Lang.trans('-- MFG --')}</span>
        </Button>
        <Button
          look="action"
          disabled={!state().products.length}
          onPress={({ currentTarget }) => model.chooseProduct(side, currentTarget)}>
          <span class="grow">{productText(state().chosen)}</span>
        </Button>
        <Button look="confirm" label={Lang.trans('Add')} disabled={!model.canAdd(side)} onPress={() => model.add(side)}>
          +
        </Button>
      </div>
      <h2>
        {props.title}
        <small>{fill(Lang.trans('gen_msg_127'), getCurrencySymbol())}</small>
      </h2>
      <div class="profitLines">
        <List each={state().lines}>
          {(line) => (
            <div class="profitLine">
              <span>
                <PictureButton imageName={line.imageName} name={line.name} />
              </span>
              <span>
                <b>{line.name}</b>
                <small>
                  {line.lineNumber} · {line.code}
                </small>
              </span>
              <b>{formatMoney(line.sales)}</b>
              <BtnDeleteToggle of={line} name={line.name} onPress={() => model.remove(side, line)} />
            </div>
          )}
        </List>
      </div>
      <footer>
        <p>
          {Lang.label('Total_Value')} <b>{formatMoney(worthOf(state().lines))}</b>
        </p>
        {props.children}
      </footer>
    </section>
  )
}

function CalculatorView({ model }: { model: Calculator }): JSX.Element {
  // Both totals are sums of rounded amounts, so the gain agrees with the figures on the screen:
  // 2.48 less 5.00 gives -2.52. Below 0 the store would lose by the change.
  const gain = (): number => worthOf(model.sides.add.lines) - worthOf(model.sides.remove.lines)
  return (
    <FullScreen
      id="IRICalculator"
      open={model.isOpen()}
      title={Lang.trans('mainIRIC')}
      buttons={<Button onPress={model.reset}>{Lang.trans('Reset1')}</Button>}
      onClose={model.close}>
      <div class="profitColumns">
        <ProfitColumn model={model} side="add" title={Lang.trans('Item_to_Add')}>
          <p>{Lang.trans('gen_msg_126')}</p>
        </ProfitColumn>
        <ProfitColumn model={model} side="remove" title={Lang.trans('Item_to_Remove')}>
          <Show when={model.isOpen()}>
            <p class="netGain">{formatMoney(gain())}</p>
          </Show>
        </ProfitColumn>
      </div>
    </FullScreen>
  )
}

/** Shows a store what it gains by a change of its products. */
export function frmIRICalculator(): { show: () => Promise<void> } {
  // Every call makes a calculator with lines of its own and adds its view to the page. Keep the
  // result and call `show` on it to open the same one again.
  const model = createCalculator()
  renderOver(() => <CalculatorView model={model} />)
  return { show: model.show }
}
