/*
 * Keeps the chosen theme in `localStorage` under its display name, and puts its stored name and
 * the edition's number on the root element as data attributes.
 */
import { appId, appShortName, isZOR } from '../framework/environment'

/** The stored name of each theme; "Dark Blue" is the order edition's own. */
const themes = {
  Blue: 'blue', Brown: 'brown', Gray: 'gray', Green: 'green', 'Light Blue': 'lblue', Purple: 'purple', Red: 'red',
  'Dark Blue': 'default',
}
export type Theme = keyof typeof themes | 'Default'
/**
 * `Object.hasOwn` keeps out inherited names such as "toString". What is missing or unknown becomes
 * "Default".
 */
const isKnown = (name: string): name is keyof typeof themes => Object.hasOwn(themes, name)

const key = (): string => `${appShortName}Theme`
export function chosenTheme(): Theme {
  const theme = localStorage.getItem(key()) ?? ''
  return isKnown(theme) ? theme : 'Default'
}
export const chooseTheme = (theme: string): void => localStorage.setItem(key(), theme)

export function applyTheme(): void {
  const theme = chosenTheme()
  document.documentElement.dataset.theme = theme === 'Default' ? (isZOR ? 'default' : 'blue') : themes[theme]
  document.documentElement.dataset.edition = String(appId)
}
