import { day, numbered, type Account, type Rows } from './rows'

const FIRST_DOCUMENT = 90_001
const PICTURED = 400
const [PRICE_LISTS, PRODUCT_SHEETS, FORMS] = [1, 2, 3]

const papers = [
  [PRICE_LISTS, 'Price List', 'price-list.pdf', 'Valid until the next one arrives'],
  [PRICE_LISTS, 'Winter Price List', 'winter-prices.pdf', ''],
  [PRODUCT_SHEETS, 'Cheese Guide', 'cheese-guide.pdf', 'For new customers'],
  [FORMS, 'New Customer Form', 'new-customer.pdf', ''],
] as const

/** The files themselves are made when a device asks for them. */
export function fileRows(products: Account[], tasks: Account[]): Rows {
  const pictured = products.slice(0, PICTURED)
  return {
    cPicture: pictured.map(({ cItemId, name, code }, index) =>
      ({ cFileId: index + 1, cFileTypeId: PRODUCT_SHEETS, cAccountId: 0, cItemId, title: name, nameFile: `${code}.png`, active: 1 })),
    cItemFileXref: numbered(pictured.map(({ cItemId }, index) => [cItemId, index + 1, 1, 1])),
    cFile: papers.map(([cFileTypeId, title, nameFile, note], index) => {
      const cFileId = FIRST_DOCUMENT + index
      return { cFileId, cFileTypeId, cAccountId: 0, title, nameFile, cNoteId: note ? cFileId : '', note, active: 1 }
    }),
    cTaskFile: tasks.slice(0, 3).map(({ cAccountId, cTaskNo }, index) =>
      ({ cTaskFileId: index + 1, cAccountId, title: 'The shelf', nameFile: `${cTaskNo}.png`, insertDateTime: day(1), active: 1 })),
    cTaskFileXref: numbered(tasks.slice(0, 3).map(({ cTaskId }, index) => [index + 1, cTaskId, 1])),
  }
}
