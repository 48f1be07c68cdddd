import { askNative } from './nativeRequests'

/** Opens a contract for signing; the container hands back the signed document. */
export const signPDF = (data: object): void => askNative('PDFSign', 'open', data)
export const savePDF = (): void => askNative('PDFSign', 'save')
