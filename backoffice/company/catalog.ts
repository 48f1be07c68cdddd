/*
 * Builds the rows of the sales catalog that devices show to customers: sheets of product tiles and
 * two HTML pages with links to documents. Each sheet cuts a run out of the products it is given,
 * so the order of that list decides what stands on a sheet; Dairy Shelf takes indexes 20 to 35. A
 * list that is too short leaves a sheet with fewer tiles. The pages name their pictures and
 * documents by file numbers, and the winter page lies over the drawing in winterSlide.
 */
import { numbered, type Account, type Rows } from './rows'

/** What a sheet of products is made of: how many tiles stand side by side, and which products. */
const sheets: { name: string; notes: string; layout: string; first: number; tiles: number }[] = [
  { name: 'Dairy Shelf', notes: 'As it stands in the store', layout: 'laminate3x3', first: 20, tiles: 16 },
  { name: 'Winter Promotion', notes: '', layout: 'laminate4x3', first: 40, tiles: 16 },
  { name: 'Best Sellers', notes: 'What sells most', layout: 'laminate4x8', first: 60, tiles: 64 },
]
/**
 * Each layout once, in the order of first use. The position plus one is the type's number in
 * cItemLaminate, so laminate4x3 is 2, and the rows of cItemLaminateType have to keep this order.
 */
const layouts = [...new Set(sheets.map(({ layout }) => layout))]
/**
 * Reads the digit after the prefix: laminate4x8 gives 4. Only one digit is read, so a sheet can be
 * at most nine tiles wide. On a sheet of four, place 5 comes to row 2, column 2.
 */
const tilesAcross = ({ layout }: (typeof sheets)[number]) => Number(layout.replace('laminate', '').charAt(0))

/**
 * The rows follow this order, and the values are stored as the texts true and false.
 */
const shown = {
  ShowPrice: true,
  ShowUPCCode: false,
  ShowItemCode: false,
  ShowInventory: true,
  ShowUM: false,
  ShowMSRP: false,
  ShowItemRating: true,
}

/** Under the numbers that devices keep them by. */
export const WINTER_SLIDE = 90_101
/**
 * The pages build file names from these, such as 90003.pdf, so a document must be kept under the
 * same number for its link to open.
 */
const [WINTER_PRICES, CHEESE_GUIDE, FILM] = [90_002, 90_003, 90_102]

/** Two halves, each the way to a document. */
const winterPage = `<img src="DOCPATH/${WINTER_SLIDE}.svg" width="1024" height="700"
  usemap="#winter" alt="Winter Range">
<map name="winter">
  <area shape="rect" coords="60,190,500,600"
    href="#" onclick="OpenMapLink('${CHEESE_GUIDE}.pdf','Cheese Guide')" alt="Cheese Guide">
  <area shape="rect" coords="524,190,964,600"
    href="#" onclick="OpenMapLink('${WINTER_PRICES}.pdf','Winter Price List')" alt="Winter Price List">
</map>`
/** As old pages are: with a script and a picture from elsewhere, neither of which a device may let do anything. */
const filmPage = `<script>parent.document.title = 'A page took over'</script>
<img src="https://elsewhere.example/seen.png" width="1" height="1" alt="">
<h1>The Shelf Display</h1>
<p><img src="DOCPATH/${WINTER_SLIDE}.svg" width="320" alt="">
  <img src="DOCPATH/${WINTER_SLIDE}.svg" width="320" alt=""></p>
<p><a href="#" onclick="OpenMapLink('${FILM}.mp4','How it is built')">How it is built</a></p>`

/** What representatives show their customers: sheets of products and presentations. */
export const catalogRows = (products: Account[]): Rows => ({
  cItemLaminateType: numbered(layouts.map((name) => [name])),
  cItemLaminate: sheets.map(({ name, notes, layout }, index) => [
    index + 1,
    layouts.indexOf(layout) + 1,
    name,
    notes,
    index + 1,
    1,
  ]),
  cItemLaminateXref: numbered(
    sheets.flatMap((sheet, index) =>
      products
        .slice(sheet.first, sheet.first + sheet.tiles)
        .map(({ cItemId }, place) => [
          index + 1,
          cItemId,
          1 + Math.floor(place / tilesAcross(sheet)),
          1 + (place % tilesAcross(sheet)),
          1,
        ]),
    ),
  ),
  cItemLaminateActivityXref: [
    [1, 1, 3, 1],
    [2, 2, 3, 1],
  ],
  cItemLaminateConfig: numbered(Object.entries(shown).map(([name, isShown]) => [name, String(isShown)])),
  cItemLaminateConfigXref: [[1, 2, 6, 'true', 1]],
  cImageMap: [
    [1, 1, 'Winter Range', 'What is new this winter', winterPage, 1],
    [2, 1, 'Shelf Display', 'For shops with little room', filmPage, 1],
  ],
})

/**
 * With x at 60 and 524, the panels cover 60 to 500 and 524 to 964 across, and 190 to 600 down.
 * Those are the coordinates of the clickable areas in winterPage; if one moves, the other must
 * follow, or a tap beside the panel opens the document.
 */
const panel = (x: number, colour: string, title: string, text: string) => `
  <rect x="${x}" y="190" width="440" height="410" rx="28" fill="${colour}"/>
  <text x="${x + 36}" y="270" font-size="44" font-weight="700" fill="#fff">${title}</text>
  <text x="${x + 36}" y="330" font-size="26" fill="#fff">${text}</text>
  <circle cx="${x + 330}" cy="490" r="70" fill="#fff" opacity="0.25"/>`

/** The picture of the winter page. */
export const winterSlide = `<svg xmlns="http://www.w3.org/2000/svg" width="1024" height="700"
  viewBox="0 0 1024 700" font-family="Helvetica, Arial, sans-serif">
  <rect width="1024" height="700" fill="#eef3f8"/>
  <text x="60" y="110" font-size="64" font-weight="700" fill="#1d3557">Winter Range</text>
  <text x="60" y="155" font-size="28" fill="#45618a">Strong cheese and warm drinks for long evenings</text>
  ${panel(60, '#c8862b', 'Cheese', 'Open the guide')}${panel(524, '#8c3b4a', 'Hot drinks', 'Open the price list')}
</svg>`
