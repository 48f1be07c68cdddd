/** What a request carries besides its keys. */
export interface Body {
  type: string
  content: Buffer
}

/** The file of a form; nothing when the body holds none, or broke off. */
export async function fileIn({ type, content }: Body): Promise<File | undefined> {
  const sent = new Response(new Uint8Array(content), { headers: { 'Content-Type': type } })
  const file = (await sent.formData().catch(() => undefined))?.get('file')
  return file instanceof File && file.size ? file : undefined
}
