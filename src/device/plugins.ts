import { askNative } from './nativeRequests'

/** Opens a contract for signing; the container hands back the signed document. */
export const signPDF = (data: object): void => askNative('PDFSign', 'open', data)
export const savePDF = (): void => askNative('PDFSign', 'save')

/** Sends a picture of the screen to whoever supports the user. */
export const SaveScreenshot = (res: number, size: number): void => askNative('Screenshot', 'saveScreenshot', { res, size })
