import { plain } from '../framework/textSearch'

export interface ListOption {
  Id: number
  name: string
  code?: unknown
  sortfld?: unknown
  miscId3?: unknown
  /** Of its button, where a list is one of buttons. */
  look?: 'confirm' | 'danger'
}

const text = (value: unknown): string => String(value ?? '')
/** Made once: a list of all customers would otherwise take seconds to sort. */
const { compare: compareTexts } = new Intl.Collator()
const compare = (a: unknown, b: unknown): number =>
  a === b ? 0 : typeof a === 'number' && typeof b === 'number' ? a - b : compareTexts(text(a), text(b))

const byLetters = (a: ListOption, b: ListOption): number => Number(a.name > b.name) - Number(a.name < b.name)

/**
 * The order of every option list: the caller's own key, then the newest group, then the name. Comparing as people do is
 * slow, and needed less where the names are nearly in order.
 */
export const inOrder = <T extends ListOption>(options: T[]): T[] =>
  options.toSorted(byLetters).sort((a, b) =>
    compare(a.sortfld, b.sortfld) || compare(b.miscId3, a.miscId3) || compare(a.name, b.name))

/** What holds the searched text; names that begin with it stand first. */
export function searchOptions<T extends ListOption>(options: T[], searched: string): T[] {
  const wanted = plain(searched.trim())
  if (!wanted) return inOrder(options)
  // The office leaves some names empty.
  const found = inOrder(options.filter(({ name }) => plain(text(name)).includes(wanted)))
  const begins = ({ name }: T): boolean => plain(name).startsWith(wanted)
  return [...found.filter(begins), ...found.filter((option) => !begins(option))]
}
