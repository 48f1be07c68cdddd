import { createStore } from 'solid-js/store'

/** The way back to a conversation that was left. */
const [chatButton, setChatButton] = createStore({ isShown: false })
export { chatButton, setChatButton }
