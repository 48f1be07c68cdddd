import { appId, appShortName, isZOR } from '../framework/environment'

/** The stored name of each theme; "Dark Blue" is the order edition's own. */
const themes: Record<string, string> = {
  Blue: 'blue', Brown: 'brown', Gray: 'gray', Green: 'green', 'Light Blue': 'lblue', Purple: 'purple', Red: 'red', 'Dark Blue': 'default',
}

export function applyTheme(): void {
  const stored = localStorage.getItem(`${appShortName}Theme`) ?? 'Default'
  document.documentElement.dataset.theme = themes[stored] ?? (isZOR ? 'default' : 'blue')
  document.documentElement.dataset.edition = String(appId)
}
