import { render } from 'solid-js/web'
import type { JSX } from 'solid-js'

/** Puts on the page what stands over whatever card is open: sheets, pop-ups. */
export const renderOver = (view: () => JSX.Element): void =>
  void render(view, document.body.appendChild(document.createElement('div')))
