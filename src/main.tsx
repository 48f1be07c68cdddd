/*
 * Starts the app: `open` prepares the page step by step and then renders `App`, which builds the
 * shell and at once begins loading what the home menu needs. The shell is on show while that
 * loading runs. If it fails, the failure takes the shell's place and offers another try.
 */
import { createSignal, Show } from 'solid-js'
import { render } from 'solid-js/web'
import { isStorageBlocked } from './framework/browserStorage'
import { loadCommandsWith } from './framework/commands'
import { database } from './framework/dataAccess'
import { databaseName } from './framework/databaseSlot'
import { appId, appName } from './framework/environment'
import { keepAppOffline, openNewBuild } from './framework/offline'
import { hearMissingParts, loadPart } from './framework/parts'
import { onProblem } from './framework/problems'
import { openStoredDatabase } from './framework/storedDatabase'
import { ZORRovo } from './framework/zorRovo'
import { loadLanguage } from './lang/lang'
import { buildHomeMenu } from './shell/homeMenu'
import { keepThroughClosing } from './shell/keptWork'
import { loadAhead } from './shell/loadAhead'
import { buildShell } from './shell/navigation'
import { ShellView } from './shell/ShellView'
import { StartFailure } from './shell/StartFailure'
import { readyLoadApp } from './shell/startUp'
import { applyTheme } from './shell/theme'
import {
  dropEchoes, dropStrayTaps, followKeyboard, hearFailures, hearScanners, outlineForKeys, showFailure,
} from './ui'
import './rooms'
import './ui/styles/index.css'

function App() {
  const navigation = buildShell()
  const home = buildHomeMenu(navigation)
  const [failure, setFailure] = createSignal<unknown>()

  async function start(): Promise<void> {
    // Without an argument the signal becomes undefined, which brings the shell back while another
    // try runs.
    setFailure()
    try {
      await readyLoadApp(home)
      // A room that doesn't load now is asked for again by its tap. What the device keeps for later comes last.
      void loadAhead().catch(() => {}).then(keepAppOffline)
    } catch (problem) {
      console.error(problem)
      // Solid calls a function given to a setter and stores its result, so the wrapper keeps
      // whatever was thrown as it is.
      setFailure(() => problem)
    }
  }
  void start()

  // Where storage is blocked, trying again reloads the whole page; otherwise it only runs `start`
  // once more.
  return (
    <Show when={failure()} fallback={<ShellView navigation={navigation} home={home} />}>
      {(problem) => <StartFailure failure={problem()} retry={isStorageBlocked ? () => location.reload() : start} />}
    </Show>
  )
}

async function open(): Promise<void> {
  // Its look was lost on the way, and the page begins anew in a moment.
  if ('isLost' in document.documentElement.dataset) return
  hearMissingParts()
  applyTheme()
  document.title = appName
  // App 1 keeps the manifest that the page already links to; app 2, for example, gets
  // `manifest-2.webmanifest`. The link element must exist for the others.
  if (appId !== 1) document.querySelector<HTMLLinkElement>('link[rel=manifest]')!.href = `manifest-${appId}.webmanifest`
  if (await openNewBuild()) return
  database.reopen(() => openStoredDatabase(databaseName()))
  // The engine loads while the page gets ready.
  database.openAhead()
  // Has to finish before `render`: the phrases are a plain variable, not a signal, so captions
  // drawn earlier would stay bare keys.
  await loadLanguage(appName)
  loadCommandsWith(() => loadPart(() => import('./commands')))
  onProblem(showFailure)
  hearFailures()
  dropStrayTaps()
  dropEchoes()
  // Looked up at each call, because `Main` is missing from `ZORRovo` until that screen has been
  // built.
  hearScanners(() => ZORRovo.Main?.ui.currentCard)
  followKeyboard()
  outlineForKeys()
  keepThroughClosing()
  render(() => <App />, document.body)
}

void open()
