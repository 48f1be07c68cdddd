import { ZORRovo, type Members } from '../framework/zorRovo'

/** The app's frame: its cards, the buttons of its toolbar and the way back. */
export const main = (): Members['Main'] => ZORRovo.Main!
