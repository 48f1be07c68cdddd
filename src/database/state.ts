import { config } from '../config'

/** The login of this run and where its requests go. Nothing of it is ever written down. */
export const session = {
  /** Base address of the company's web service, ending in "/". */
  webservice: config.centralService,
  /** The login keys of every request, encoded and beginning with "&"; empty before the first login. */
  loginData: '',
  password: '',
  /** -1 asks the web service for everything, 1 for changes only. */
  syncFlag: 1,
}

/** What the device records while it is used. */
export const recording = {
  /** The open document has no unsaved changes. */
  isSaved: true,
}

/** Filled by the rooms that own these; the ground can't import them. */
export const slots = {
  setIconBadge: (_menuId: string, _value: string | number): void => {},
  showPendingBtn: (_hide: boolean): void => {},
}
