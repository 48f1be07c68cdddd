import { loadPart } from '../framework/parts'
import type { Phrase } from './en-US'

/** A phrase that the books hold. Tables of captions have this type: then no language lacks one of them. */
export type { Phrase }

/** The phrase book of the chosen language. One is loaded while the page starts and stays until the next start. */
type Book = Record<string, string>
type Loader = () => Promise<{ book: (appName: string) => Book }>

interface Language {
  /** For hyphens and screen readers. */
  tag: string
  /** The blank before a colon or a question mark, where there is one. */
  beforeSigns?: string
  load: Loader
}
const english: Language = { tag: 'en', load: () => import('./en-US') }

/** By the name under which a language is stored; the Russian one begins with a Latin P. */
const books: Record<string, Language> = {
  English: english,
  Español: { tag: 'es', load: () => import('./es-ES') },
  Français: { tag: 'fr', beforeSigns: '\u00A0', load: () => import('./fr-FR') },
  Pусский: { tag: 'ru', load: () => import('./ru-RU') },
}

/** What a device's own language chooses at the very first start. */
const languageOfDevice: Record<string, string> = { 'es-ES': 'Español', 'fr-FR': 'Français', 'ru-RU': 'Pусский' }

let phrases: Book = {}
let locale = 'en-US'
let beforeSigns = ''

/** French sets a space before these signs, and within its quotes; none of them may begin a line, or end it. */
const keepSigns = (text: string): string => text.replaceAll(/ (?=[?!:;»])|(?<=«) /g, '\u00A0')

export async function loadLanguage(appName: string): Promise<void> {
  if (!localStorage.getItem('lang')) localStorage.setItem('lang', languageOfDevice[navigator.language] ?? 'English')
  const chosen = localStorage.getItem('lang') ?? ''
  const { tag, load, beforeSigns: blank = '' } = Object.hasOwn(books, chosen) ? books[chosen] : english
  document.documentElement.lang = tag
  beforeSigns = blank
  // Where the device speaks the same language, it also knows how its country writes it.
  locale = navigator.language.startsWith(tag) ? navigator.language : tag
  // Without it there are no words to say that the line is lost.
  const { book } = await loadPart(load, Infinity)
  phrases = Object.fromEntries(Object.entries(book(appName)).map(([key, text]) => [key, keepSigns(text)]))
}

/** A caption that stands before its value: "Units:", in French "Unités :". */
export const withColon = (caption: string): string => `${caption}${beforeSigns}:`
/** A question that ends with a name. */
export const withQuestionMark = (question: string): string => `${question}${beforeSigns}?`

export const Lang = {
  /** How the language writes days and times. */
  locale: (): string => locale,
  isEnglish: (): boolean => locale.startsWith('en'),
  /** The text of a phrase; the key itself when the book has none. */
  trans: (key: Phrase): string => (Object.hasOwn(phrases, key) && phrases[key]) || key,
  /** The text of a phrase with a colon, before what it names. */
  label: (key: Phrase): string => withColon(Lang.trans(key)),
}
