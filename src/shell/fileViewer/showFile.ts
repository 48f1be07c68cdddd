import { loadPart } from '../../framework/parts'

/** Shows a file over whatever is open, as long as the browser can. The viewer itself comes with the first one. */
export async function showFile(file: File, title: string, whenDamaged?: () => Promise<void>): Promise<void> {
  const viewer = await loadPart(() => import('./FileViewer'))
  await viewer.showFile(file, title, whenDamaged)
}
