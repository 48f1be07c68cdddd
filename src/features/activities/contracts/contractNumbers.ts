/** How contracts and their files are numbered. */

/** An amendment's number ends with its count. The dash of "CC-2001" parts no count: only letters stand before it. */
const AMENDMENT = /^(.*\d.*)-(\d+)$/

function partsOf(number: string): { contract: string; count: number } {
  const [, contract = number, count = 0] = AMENDMENT.exec(number) ?? []
  return { contract, count: Number(count) }
}

/** The highest number of a contract and its amendments, the latest of which comes first. */
export function highestNumber<Copy extends { number: string }>(copies: Copy[]): Copy | undefined {
  const [latest] = copies
  const ofContract = copies.filter(({ number }) => partsOf(number).contract === partsOf(latest.number).contract)
  return ofContract.toSorted((a, b) => partsOf(b.number).count - partsOf(a.number).count)[0]
}

export function nextAmendment(number: string): string {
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
