/*
 * Shows a chain's promotions as a full-screen table whose columns change with the kind that is
 * chosen. The model's screen state drives everything: a promotionType above 0 opens the screen and
 * picks the tab, and screen.promotions fills the rows. Pressing a tab at the bottom just asks
 * model.showPromotions for that kind, and the table follows once the state has changed. Headings
 * and cells are both drawn from the same column list, so a column added there appears in both.
 */
import { For, Show, type JSX } from 'solid-js'
import { formatMoney } from '../../database/formats'
import { Lang } from '../../lang/lang'
import { Segmented } from '../../ui'
import { FullScreen } from '../../ui/FullScreen'
import { ProductPicture } from '../products/ProductPicture'
import type { Promotion } from './catalogData'
import type { PresentationsModel } from './presentations'

/**
 * Tied to the row type, so that a column naming a field that Promotion lacks fails the type check.
 */
type Field = keyof Promotion
type Written = 'money' | 'percent'
/**
 * Without the third entry the value is shown as it was stored, which suits dates that were already
 * formatted and free text.
 */
type Column = [heading: string, field: Field, written?: Written]

interface Tab {
  name: string
  columns: Column[]
  /**
   * Where this is false the last cell of a row stays empty but is still drawn, so the table keeps
   * its shape.
   */
  hasPictures: boolean
}

/**
 * Gives two columns to be spread into a longer list. The headings come from the caller because the
 * kinds word them differently.
 */
const costAndMargin = (cost: string, retail: string): Column[] => [
  [cost, 'unitCost', 'money'],
  [retail, 'retail', 'money'],
]

/** By the kind of promotion, from 1. */
const tabs = (): Tab[] => [
  {
    name: Lang.trans('Calendar'),
    hasPictures: false,
    columns: [
      [Lang.trans('Start'), 'startDate'],
      [Lang.trans('End'), 'endDate'],
      ...costAndMargin(Lang.trans('u/Cost'), Lang.trans('Retail')),
      [Lang.trans('Promo'), 'discount', 'money'],
      [Lang.trans('Net Cost'), 'netCost', 'money'],
      [Lang.trans('Price'), 'salePrice', 'money'],
      [Lang.trans('GP%'), 'grossProfit'],
      [Lang.trans('Dist'), 'miscText'],
    ],
  },
  {
    name: Lang.trans('New Items'),
    hasPictures: true,
    columns: [
      [Lang.trans('Action'), 'miscText'],
      [Lang.trans('UPC'), 'upcCode'],
      [Lang.trans('Code'), 'code'],
      ...costAndMargin(Lang.trans('Cost'), Lang.trans('SRP')),
      [Lang.trans('GP%'), 'grossProfit', 'percent'],
      [Lang.trans('ShipDate'), 'miscDate'],
    ],
  },
  {
    name: Lang.trans('Push Items'),
    hasPictures: true,
    columns: [
      [Lang.trans('Sale'), 'startDate'],
      [Lang.trans('Code'), 'code'],
      ...costAndMargin(Lang.trans('Cost'), Lang.trans('Retail')),
      [Lang.trans('Scan'), 'discount', 'money'],
      [Lang.trans('Net Cost'), 'netCost', 'money'],
      [Lang.trans('Sale Retail'), 'salePrice', 'money'],
      [Lang.trans('GP%'), 'grossProfit', 'percent'],
    ],
  },
  {
    name: Lang.trans('Distribution'),
    hasPictures: true,
    columns: [
      [Lang.trans('u/Cost'), 'unitCost'],
      [Lang.trans('SPR'), 'retail'],
      [Lang.trans('GP%'), 'grossProfit'],
      [Lang.trans('Ship Qty'), 'miscQty'],
      [Lang.trans('Ship_Date'), 'startDate'],
    ],
  },
]

/**
 * Turns one cell into text. As money, '12.5' is handed to formatMoney as the number 12.5; as a
 * percentage, '35' becomes '35%'.
 */
function write(value: Promotion[Field], written?: Written): string {
  // Has to come first: Number(null) and Number('') are both 0, so an amount that was never filled
  // in would read as a price of zero.
  if (value === null || value === '') return ''
  if (written === 'money') return formatMoney(Number(value))
  return written === 'percent' ? `${value}%` : String(value)
}

/** What the customer's chain has promoted, a tab for each kind. */
export function ActionPlans({ model }: { model: PresentationsModel }): JSX.Element {
  const { screen } = model
  // Built when the component is, not when the module loads, because the headings are translated on
  // the spot.
  const all = tabs()
  // Kinds count from 1 and the list from 0: kind 4 takes index 3. While the screen is closed the
  // kind is 0, and Math.max turns the -1 into 0 so that there is still a tab to read. The order of
  // the list is therefore part of its meaning.
  const tab = (): Tab => all[Math.max(screen.promotionType - 1, 0)]
  // The product's name and the picture stand outside the tab's columns, hence the + 2 in the row
  // for an empty list: the calendar's 9 columns make it span 11.
  return (
    <FullScreen
      id="ItemPromoCal"
      open={screen.promotionType > 0}
      title={Lang.trans('Account action plans')}
      onClose={model.closePromotions}
    >
      <div class="actionPlans">
        <table>
          <thead>
            <tr>
              <th>{Lang.trans('Desc')}</th>
              <For each={tab().columns}>{([heading]) => <th>{heading}</th>}</For>
              <th />
            </tr>
          </thead>
          <tbody>
            <For
              each={screen.promotions}
              fallback={
                <tr>
                  <td colSpan={tab().columns.length + 2} class="emptyList">
                    {Lang.trans('no_rec_fnd')}
                  </td>
                </tr>
              }
            >
              {(promotion) => (
                <tr>
                  <th scope="row">{promotion.name}</th>
                  <For each={tab().columns}>{([, field, written]) => <td>{write(promotion[field], written)}</td>}</For>
                  <td>
                    <Show when={tab().hasPictures}>
                      <ProductPicture imageName={promotion.fileName}>
                        {(source) => <img src={source()} alt="" />}
                      </ProductPicture>
                    </Show>
                  </td>
                </tr>
              )}
            </For>
          </tbody>
        </table>
      </div>
      <div class="actionPlanTabs">
        <Segmented
          id="promotionTabs"
          label={Lang.trans('Account action plans')}
          value={screen.promotionType}
          options={all.map(({ name }, index) => ({ value: index + 1, label: name }))}
          onChange={(type) => model.showPromotions(Number(type))}
        />
      </div>
    </FullScreen>
  )
}
