/*
 * Drives the profit calculator as a user would, in a real page with products in an in-memory
 * database. Each test starts from an open calculator whose makers come from the rows written
 * beforehand. The test goes through both columns by their visible labels, so that the query, the
 * sorting, the rounding and the net gain are checked together by the texts on the screen.
 */
import { render } from 'solid-js/web'
import { beforeEach, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import '../../../commands'
import { createDatabase } from '../../../database/createDatabase'
import { setDevice } from '../../../framework/environment'
import { loadLanguage } from '../../../lang/lang'
import { addRows, useMemoryDatabase } from '../../../testing/memoryDatabase'
import { BusyOverlay, OptionsView } from '../../../ui'
import '../../../ui/styles/index.css'
import { frmIRICalculator } from './frmIRICalculator'

const [DAIRY, MILL] = ['Alpine Dairy', 'Valley Mill']

// The language has to be loaded before the calculator is made: its titles are looked up while it
// renders, and the test finds the columns by them.
beforeEach(async () => {
  await useMemoryDatabase()
  await createDatabase()
  await loadLanguage('Rovo')
  setDevice('ios-tablet')
  await page.viewport(1024, 768)
  // The nameless product is offered by its code, `P-5`, and Bran with its 0 isn't offered at all.
  const products: [name: string, maker: string, sales: number][] = [
    ['Butter', DAIRY, 1.236],
    ['Cream', DAIRY, 1.236],
    ['Flour', MILL, 5],
    ['Barley', MILL, 7],
    ['', MILL, 6],
    ['Bran', MILL, 0],
  ]
  await addRows(
    'cItem',
    products.map(([name, manufacturer, miscAmount], index) => ({
      cItemId: index + 1,
      code: `P-${index + 1}`,
      name,
      manufacturer,
      manufacturerId: manufacturer === DAIRY ? 1 : 2,
      miscAmount,
      active: 1,
    })),
  )
  render(
    () => (
      <>
        <OptionsView />
        <BusyOverlay />
      </>
    ),
    document.body,
  )
  await frmIRICalculator().show()
})

it('says what a store gains by a change of its products', async () => {
  const column = (name: string) => {
    const place = page.getByRole('region', { name })
    const [maker, product, add] = [0, 1, 2].map((index) => place.getByRole('button').nth(index))
    const choose = async (button: typeof maker, option: string): Promise<void> => {
      await button.click()
      await page.getByRole('option', { name: option }).click()
    }
    return {
      place,
      add,
      chooseMaker: (name: string) => choose(maker, name),
      chooseProduct: (name: string) => choose(product, name),
      // Reads what the list offers and cancels it, which leaves the column's choice as it was.
      offers: async (): Promise<string[]> => {
        await product.click()
        const options = page.getByRole('option').elements().map((option) => option.textContent)
        await page.getByRole('button', { name: 'Cancel' }).click()
        return options
      },
    }
  }
  const [left, right] = [column('Item To Add'), column('Item To Remove')]

  await left.chooseMaker(DAIRY)
  for (const name of ['Butter', 'Cream']) {
    await left.chooseProduct(name)
    await left.add.click()
    // Adding clears the choice, so the button waits for the next one.
    await expect.element(left.add).toBeDisabled()
  }
  // Each 1.236 counts as the 1.24 that its line shows. Rounding only the sum, 2.472, would give
  // $2.47.
  await expect.element(left.place.getByText('Total Value: $2.48')).toBeVisible()

  await right.chooseMaker(DAIRY)
  await right.chooseProduct('Butter')
  // Of another manufacturer than the one that stands there now.
  await right.chooseMaker(MILL)
  await expect.element(right.add).toBeDisabled()
  expect(await right.offers()).toEqual(['Flour$5.00', 'P-5$6.00', 'Barley$7.00'])
  await right.chooseProduct('Flour')
  await right.add.click()
  // 2.48 to add less 5.00 to remove.
  await expect.element(right.place.getByText('-$2.52')).toBeVisible()

  // The first press only asks: the total stays until the second one confirms.
  await left.place.getByRole('button', { name: 'Delete: Butter' }).click()
  await expect.element(left.place.getByText('Total Value: $2.48')).toBeVisible()
  await left.place.getByRole('button', { name: 'Confirm: Butter' }).click()
  await expect.element(left.place.getByText('Total Value: $1.24')).toBeVisible()
  await left.chooseMaker(MILL)
  expect(await left.offers()).toEqual(['Barley$7.00', 'P-5$6.00', 'Flour$5.00'])
})
