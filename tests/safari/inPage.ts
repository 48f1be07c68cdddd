/** What runs in the page itself. It can use nothing from around it. */

/** To be read, or touched. What lies under an open sheet is out of reach. */
export function find(what: string, isRead: boolean): Element | undefined {
  const sheet = [...document.querySelectorAll('dialog:modal')].at(-1)
  const visible = (selector: string): Element[] => [...(sheet ?? document).querySelectorAll(selector)]
    .filter((element) => element.checkVisibility({ visibilityProperty: true }) && element.getClientRects().length)
  if (/^[#.[]/.test(what)) return visible(what)[0]
  const says = ({ nodeType, textContent }: Node): boolean => nodeType === Node.TEXT_NODE && textContent!.includes(what)
  if (isRead) return visible('*').find(({ childNodes }) => [...childNodes].some(says))
  return visible('button:enabled, label')
    .find(({ ariaLabel, textContent }) => [ariaLabel, textContent!.trim()].includes(what))
}

/** A sheet that could be higher, and yet has to scroll. */
export function findCollapsed(): string | undefined {
  const sheet = [...document.querySelectorAll<HTMLElement>('dialog:modal')].at(-1)
  if (!sheet || sheet.offsetHeight + 1 >= parseFloat(getComputedStyle(sheet).maxHeight)) return undefined
  const cut = [...sheet.querySelectorAll('.body, .body > *')]
    .find(({ scrollHeight, clientHeight }) => scrollHeight > clientHeight + 1)
  return cut && `${sheet.ariaLabel}, ${cut.clientHeight} px for ${cut.scrollHeight} px`
}

/** The app would ask before the page closes, or a file isn't written yet. */
export async function isStored(): Promise<boolean> {
  const { held } = await navigator.locks.query()
  const isBusy = held!.some(({ name }) => name === 'unstored files')
  return !isBusy && dispatchEvent(new Event('beforeunload', { cancelable: true }))
}
