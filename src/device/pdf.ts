import type { PDFDocumentProxy } from 'pdfjs-dist'
import { loadPart } from '../framework/parts'

export type Pdf = PDFDocumentProxy

/** Scans come in two packings that the reader unpacks with these, and asks for by their names. */
const unpackers: Record<string, () => Promise<{ default: string }>> = {
  'jbig2.wasm': () => import('pdfjs-dist/wasm/jbig2.wasm?url'),
  'openjpeg.wasm': () => import('pdfjs-dist/wasm/openjpeg.wasm?url'),
}

class Unpackers {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    if (!Object.hasOwn(unpackers, filename)) throw new Error(`The PDF needs ${filename}`)
    const { default: address } = await loadPart(unpackers[filename])
    return new Uint8Array(await (await fetch(address)).arrayBuffer())
  }
}

/** Reads a stored PDF. The reader is large and comes with the first one; scripts in a PDF don't run. */
export async function openPdf(file: Blob): Promise<Pdf> {
  const [{ getDocument, GlobalWorkerOptions }, { default: worker }, content] = await loadPart(() => Promise.all([
    import('pdfjs-dist/legacy/build/pdf.mjs'),
    import('pdfjs-dist/legacy/build/pdf.worker.min.mjs?worker&url'),
    file.arrayBuffer(),
  ]))
  GlobalWorkerOptions.workerSrc = worker
  return getDocument({ data: content, isEvalSupported: false, BinaryDataFactory: Unpackers }).promise
}
