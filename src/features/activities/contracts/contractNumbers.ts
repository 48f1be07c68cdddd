/** How contracts and their files are numbered. */

export interface SignedNumber {
  number: string
  /** It ends with the count of an amendment: "2024-0001" may as well be what the company calls a contract. */
  isCounted: number
}

function partsOf({ number, isCounted }: SignedNumber): { contract: string; count: number } {
  const [, contract, count] = (isCounted && /^(.+)-(\d+)$/.exec(number)) || [0, number, 0]
  return { contract, count: Number(count) }
}

/** The highest number of a contract and its amendments, the latest of which comes first. */
export function highestNumber<Copy extends SignedNumber>(copies: Copy[]): Copy | undefined {
  const [latest] = copies
  const ofContract = copies.filter((copy) => partsOf(copy).contract === partsOf(latest).contract)
  return ofContract.toSorted((a, b) => partsOf(b).count - partsOf(a).count)[0]
}

export function nextAmendment(number: SignedNumber): string {
  const { contract, count } = partsOf(number)
  return `${contract}-${count + 1}`
}

/** The office has no room for longer ones. */
const LONGEST = 20

export const storableNumber = (number: string, cActivityResultId: number): string =>
  number.length > LONGEST ? `${cActivityResultId}.000` : number

/** Nothing that comes from a customer's record leads into another folder. */
export const signedName = (store: string, number: string, time: number): string =>
  `E_${store}_${number}_${time}.pdf`.replace(/[\\/:*?"<>|\p{Cc}]/gu, '-')
