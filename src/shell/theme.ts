import { appId, appShortName, isZOR } from '../framework/environment'

/** The stored name of each theme; "Dark Blue" is the order edition's own. */
const themes: Record<string, string> = {
  Blue: 'blue', Brown: 'brown', Gray: 'gray', Green: 'green', 'Light Blue': 'lblue', Purple: 'purple', Red: 'red',
  'Dark Blue': 'default',
}

const key = (): string => `${appShortName}Theme`
export const chosenTheme = (): string => localStorage.getItem(key()) ?? 'Default'
export const chooseTheme = (theme: string): void => localStorage.setItem(key(), theme)

export function applyTheme(): void {
  document.documentElement.dataset.theme = themes[chosenTheme()] ?? (isZOR ? 'default' : 'blue')
  document.documentElement.dataset.edition = String(appId)
}
