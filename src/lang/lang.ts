/** The phrase book of the chosen language. One is loaded while the page starts and stays until the next start. */
type Book = Record<string, string>
type Loader = () => Promise<{ book: (appName: string) => Book }>

const english: Loader = () => import('./en-US')

/** By the name under which a language is stored; the Russian one begins with a Latin P. */
const books: Record<string, Loader> = {
  English: english,
  Español: () => import('./es-ES'),
  Français: () => import('./fr-FR'),
  Pусский: () => import('./ru-RU'),
}

/** What a device's own language chooses at the very first start. */
const languageOfDevice: Record<string, string> = { 'es-ES': 'Español', 'fr-FR': 'Français', 'ru-RU': 'Pусский' }

let phrases: Book = {}

export async function loadLanguage(appName: string): Promise<void> {
  if (!localStorage.getItem('lang')) localStorage.setItem('lang', languageOfDevice[navigator.language] ?? 'English')
  const chosen = localStorage.getItem('lang') ?? ''
  const { book } = await (Object.hasOwn(books, chosen) ? books[chosen] : english)()
  phrases = book(appName)
}

export const Lang = {
  /** The text of a phrase; the key itself when the book has none. */
  trans: (key: string): string => (Object.hasOwn(phrases, key) && phrases[key]) || key,
}
