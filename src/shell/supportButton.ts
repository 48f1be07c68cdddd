import { createStore } from 'solid-js/store'

/** The way to the settings of the shared screen, while support is connected. */
const [supportButton, setSupportButton] = createStore({ isShown: false, isLit: false })
export { supportButton, setSupportButton }
