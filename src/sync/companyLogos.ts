import { config } from '../config'
import { bGetSetting, GetSetting, SaveSetting } from '../database/settings'
import { getBase64Image } from '../device/pictures'
import { logError } from '../framework/nativeMessages'
import { saveSettings } from './saveSettings'
import { addJob } from './syncQueue'

const PATIENCE = 10_000

/** The setting that says that nobody has answered yet which logos there are. */
const AWAITED = 'awaitsLogos'
export const awaitsLogos = (): boolean => bGetSetting(AWAITED)

async function fetchLogos(): Promise<void> {
  for (const name of ['printerLogo', 'printerLogo2']) {
    const address =
      `${config.logoSite}ZOR/site/images/logos/${encodeURIComponent(GetSetting('cAccountId'))}/${name}.jpg`
    const { status } = await fetch(address, {
      signal: AbortSignal.timeout(PATIENCE), cache: 'no-store', referrerPolicy: 'no-referrer',
    })
    if (status >= 500) return
    // Only a company with a first one can have a second.
    if (status !== 200) break
    await SaveSetting(name, await getBase64Image(address))
  }
  await SaveSetting(AWAITED, false)
}

/**
 * The company's logos for printed documents. The set-up asks for them; what a lost line has kept back then comes with a
 * synchronisation.
 */
export async function checkLogo(): Promise<void> {
  // Those that are here may be another company's.
  await saveSettings({ printerLogo: '', printerLogo2: '', [AWAITED]: true })
  await fetchLogos()
}

addJob('Logos', () => fetchLogos().catch(logError))
