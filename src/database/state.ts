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
  /** The open call, 0 for none. */
  cAccountStartEndTimeId: 0,
  /** The open document has no unsaved changes. */
  isSaved: true,
  /** The signature shown in place of the pad, 0 for none. */
  imageId: 0,
}

export interface SignaturePad {
  /** The drawing as a data URL; false without a drawing surface. */
  getSignatureAsImage(): string | false
  hasChanged(changed?: boolean): boolean
}

/** Filled by the rooms that own these; the ground can't import them. */
export const slots = {
  signaturePanel: undefined as SignaturePad | undefined,
  showSignature: (_image: string, _imageId: number): void => {},
  /** Draws on the pad what somebody signed before the page went away. */
  restoreSignature: (_drawing: string): void => {},
  setIconBadge: (_menuId: string, _value: string | number): void => {},
  showPendingBtn: (_hide: boolean): void => {},
}
