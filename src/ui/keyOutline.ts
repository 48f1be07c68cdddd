/** Browsers outline the first button of whatever opens. Only those who use keys need to see where they are. */
export function outlineForKeys(): void {
  const { documentElement: page } = document
  const show = (isByKey: boolean) => (): void => void page.toggleAttribute('data-keys', isByKey)
  document.addEventListener('keydown', show(true), true)
  document.addEventListener('pointerdown', show(false), true)
}
