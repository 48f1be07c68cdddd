import { findProgram, installPackages } from './debian.mjs'

/** The browser for tests: the setting CHROMIUM_PATH, or the first one on the PATH. */
export const findChromium = () => process.env.CHROMIUM_PATH ||
  findProgram('chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome', 'chrome.exe')

/**
 * For a browser whose address bar nobody sees: as a page of its own it takes more of the processor than many a test.
 * Browsers heed the last list of this kind alone, so it has Playwright's as well.
 */
export const withoutAddressBar = `--disable-features=${[
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxFullPopup',
  'AimEnabled',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsFirstBalancedModeAutoEnable',
  'HttpsUpgrades',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
  'PaintHolding',
  'PreconnectToSearch',
  'SuppressFullscreenFromUnfocusedView',
  'ThirdPartyStoragePartitioning',
]}`

/** Where Debian's packages can be installed, they are; elsewhere the message says what is missing. */
export function provideChromium() {
  const found = findChromium() ?? (installPackages('Chromium', ['chromium']) && findChromium())
  if (found) return found
  console.error(
    'The tests need Chromium. Install it so that "chromium" is on the PATH, or name it in the setting CHROMIUM_PATH.',
  )
  process.exit(1)
}
