/*
 * Builds the rows for pictures, papers, displays and task photos, and the rows that tie them to
 * products and tasks. Ids come from positions: picture n belongs to the nth product, while papers
 * and displays count up from a fixed first id. The cross-reference rows compute the same ids again
 * instead of looking them up, so both sides must keep the same order.
 */
import { WINTER_SLIDE } from './catalog'
import { FORMS } from './contracts'
import { day, numbered, type Account, type Rows } from './rows'

/**
 * Picture ids run from 1 to at most PICTURED, so papers start far above them and an id in
 * cItemFileXref cannot mean both.
 */
const FIRST_DOCUMENT = 90_001
const PICTURED = 400
/**
 * These are ids from cFileType in the reference lists and must change together with them.
 */
const [PRODUCT_SHEETS, PRODUCT_PICTURES, DISPLAYS, PRICE_LISTS] = [2, 4, 5, 6]
/** So many products have something to read. */
const DOCUMENTED = 120

/**
 * The position decides the id, so a paper put in further up shifts GUIDE and STORAGE.
 */
const papers = [
  [PRICE_LISTS, 'Price List', 'price-list.pdf', 'Valid until the next one arrives'],
  [PRICE_LISTS, 'Winter Price List', 'winter-prices.pdf', ''],
  [PRODUCT_SHEETS, 'Cheese Guide', 'cheese-guide.pdf', 'For new customers'],
  [FORMS, 'New Customer Form', 'new-customer.pdf', ''],
  [PRODUCT_SHEETS, 'Storage and Allergens', 'storage.pdf', ''],
] as const
/**
 * Places 2 and 4 in the list above: 90_003 is the Cheese Guide, 90_005 the storage sheet.
 */
const [GUIDE, STORAGE] = [FIRST_DOCUMENT + 2, FIRST_DOCUMENT + 4]

const displays = [
  [DISPLAYS, 'Winter Range', 'winter-range.svg', ''],
  [DISPLAYS, 'How the Shelf Display Is Built', 'shelf-display.mp4', ''],
] as const

const listed = (first: number, files: readonly (readonly [number, string, string, string])[]) =>
  files.map(([cFileTypeId, title, nameFile, note], index) => {
    const cFileId = first + index
    // A note goes by the id of its file; without a note the id stays empty.
    return { cFileId, cFileTypeId, cAccountId: 0, title, nameFile, cNoteId: note ? cFileId : '', note, active: 1 }
  })

/** The files themselves are made when a device asks for them. */
export function fileRows(products: Account[], tasks: Account[]): Rows {
  const pictured = products.slice(0, PICTURED)
  const documented = products.slice(0, DOCUMENTED)
  return {
    cPicture: pictured.map(({ cItemId, name, code }, index) => ({
      cFileId: index + 1,
      cFileTypeId: PRODUCT_PICTURES,
      cAccountId: 0,
      cItemId,
      title: name,
      nameFile: `${code}.png`,
      active: 1,
    })),
    cItemFileXref: numbered([
      ...pictured.map(({ cItemId }, index) => [cItemId, index + 1, 1, 1]),
      ...documented.map(({ cItemId }) => [cItemId, STORAGE, 0, 1]),
      ...documented.filter((_, index) => index % 3 === 0).map(({ cItemId }) => [cItemId, GUIDE, 0, 1]),
    ]),
    cFile: [...listed(FIRST_DOCUMENT, papers), ...listed(WINTER_SLIDE, displays)],
    cTaskFile: tasks
      .slice(0, 3)
      .map(({ cAccountId, cTaskNo }, index) => ({
        cTaskFileId: index + 1,
        cAccountId,
        title: 'The shelf',
        nameFile: `${cTaskNo}.png`,
        insertDateTime: day(1),
        active: 1,
      })),
    cTaskFileXref: numbered(tasks.slice(0, 3).map(({ cTaskId }, index) => [index + 1, cTaskId, 1])),
  }
}
