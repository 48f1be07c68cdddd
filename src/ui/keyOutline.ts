/** Browsers outline the first button of whatever opens. Only those who use keys need to see where they are. */
export function outlineForKeys(): void {
  const { documentElement: page } = document
  document.addEventListener('keydown', ({ isTrusted }) => {
    // The app's own keypad sends some.
    if (isTrusted) page.toggleAttribute('data-keys', true)
  }, true)
  document.addEventListener('pointerdown', () => page.toggleAttribute('data-keys', false), true)
}
