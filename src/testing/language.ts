import { vi } from 'vitest'
import { loadLanguage } from '../lang/lang'

/** Under Node no page has chosen a phrase book: without one, texts are their keys. */
export async function speak(language: string): Promise<void> {
  vi.stubGlobal('navigator', { language: '' })
  vi.stubGlobal('localStorage', { getItem: () => language })
  vi.stubGlobal('document', { documentElement: {} })
  await loadLanguage('Rovo')
  vi.unstubAllGlobals()
}
