import { createStore, reconcile } from 'solid-js/store'
import { iZOR } from '../database/iZOR'
import { GetSetting } from '../database/settings'
import { session, slots } from '../database/state'
import { playTock } from '../device/sounds'
import { database } from '../framework/dataAccess'
import { isYUT } from '../framework/environment'
import { logError } from '../framework/nativeMessages'
import { sql } from '../framework/sql'
import { DAY } from '../framework/values'
import { load, ZORRovo } from '../framework/zorRovo'
import { Lang } from '../lang/lang'
import { runAction, tell, warn } from '../ui'
import { isWorkLeft } from './keptWork'
import { checkLoginCredentials, hasNetwork, isConnected, logIn } from './loginGate'
import { homeMenuItems, opensFor, type MenuItem } from './menuItems'
import type { Navigation } from './navigation'
import { shell } from './state'
import { leaveWork } from './unsavedWork'

const LOGIN_LASTS = 7 * DAY

/** Every way to a screen that isn't built yet ends here. */
export const tellNotYet = (title: string): Promise<void> => tell(title, Lang.trans('not_yet'))

/** Whoever hasn't logged in for a week does so before anything else; an unreadable date doesn't count. */
export const isLoginTooOld = (): boolean => Date.now() - Date.parse(GetSetting('LastLoginDateTime')) > LOGIN_LASTS

const WITHOUT_DATA = ['Synchronize', 'Tools']

function createHomeMenu(navigation: Navigation) {
  /** `openId` is the item through which the user came to the screen on show. */
  const [menu, setMenu] = createStore({
    isReady: false,
    items: [] as MenuItem[],
    badges: {} as Record<string, string>,
    hasUnfinished: false,
    /** Whose visit was left open. */
    unfinished: '',
    openId: '',
  })

  /** At start-up and after each login. The tiles that stay can be tapped meanwhile. */
  function checkNavSecurity(): void {
    shell.isPLOV = iZOR.isCustomer()
    setMenu('items', reconcile(homeMenuItems(), { key: 'id' }))
    setMenu({ isReady: true })
  }

  const setIconBadge = (id: string, value: string | number): void =>
    setMenu('badges', { [id]: value === 0 || value === '0' ? '' : String(value) })
  /** Of an item that the user has: nobody hears of messages that they may not open. */
  const badgeOf = (id: string): string => (menu.items.some((item) => item.id === id) ? (menu.badges[id] ?? '') : '')

  /** True when the user was sent to log in or to set up the device instead. */
  async function isRefused(id: string): Promise<boolean> {
    const tooOld = isLoginTooOld()
    if (tooOld) session.password = ''
    if (!tooOld && (!iZOR.NewDB() || WITHOUT_DATA.includes(id))) return false
    const hasAccount = Number(GetSetting('cAccountId')) > 0
    await tell(
      Lang.trans(tooOld && hasAccount ? 'Info' : 'newdbMsg'), Lang.trans(hasAccount ? 'index_msg_2' : 'index_msg_1'),
    )
    const isLeft = isWorkLeft()
    if (!hasAccount) (await load('Welcome')).showWelcome()
    // Whoever has logged in wants to go on to the synchronisation that the message asked for, unless their work shows.
    else if ((await logIn()) && !isLeft) await leaveFor('Synchronize', Lang.trans('Synchronize'))
    return true
  }

  async function open(id: string, title: string): Promise<void> {
    const opens = opensFor(id)
    if (!opens) return tellNotYet(title)
    if (typeof opens === 'function') {
      navigation.toggleMenu(false)
      return void (await opens())
    }
    if (id === 'Synchronize' && hasNetwork() && !(await checkLoginCredentials())) return
    const card = await load(opens)
    shell.callbackorderfn = null
    shell.callbackfn = null
    setMenu({ openId: id })
    const staysAsItIs = navigation.ui.currentCard === card && !navigation.hasOpener()
    navigation.clearBackButton()
    if (card === ZORRovo.Order) return ZORRovo.Order.isNewOrder(id)
    if (staysAsItIs) navigation.toggleMenu(false)
    else navigation.switchCards(card, title)
    // The screen opens without a network as well, since it shows what waits to be sent.
    if (id === 'Synchronize') await isConnected()
  }

  /** What is unsaved is left first, unless there is nowhere to go, or something that opens over it. */
  async function leaveFor(id: string, title: string): Promise<void> {
    const opens = opensFor(id)
    if (opens === 'Order' && (await (await load(opens)).isMenuRefused(id))) return
    if (typeof opens === 'string') leaveWork(() => runAction(() => open(id, title)))
    else await open(id, title)
  }

  async function onIconItemTap({ id, text }: MenuItem): Promise<void> {
    playTock()
    // The dashboard has no screen.
    if (!(await isRefused(id)) && id !== 'Dashboard') await leaveFor(id, Lang.trans(text))
  }

  /** Settings change what a running visit is recorded with. */
  async function showSettings(): Promise<void> {
    const isInVisit = iZOR.activityInProgress() !== '' && !menu.hasUnfinished
    if (isInVisit) await warn(Lang.trans('Please finish Activity before continuing!'))
    else await leaveFor('Settings', Lang.trans('Settings'))
  }

  slots.setIconBadge = setIconBadge
  async function nameUnfinished(): Promise<void> {
    if (isYUT) return setMenu({ unfinished: Lang.trans('mainPicking') })
    const cAccountId = Number(iZOR.activityInProgress().split('|')[0])
    const ofAccount = sql`SELECT name FROM cAccount WHERE cAccountId = ${cAccountId}`
    const { rows: [[name] = []] } = await database.getData(ofAccount)
    setMenu({ unfinished: String(name ?? '') })
  }

  slots.showPendingBtn = (hide) => {
    setMenu({ hasUnfinished: !hide && iZOR.activityInProgress() !== '', unfinished: '' })
    // The way back is there without the name as well.
    if (menu.hasUnfinished) nameUnfinished().catch(logError)
  }
  return { menu, checkNavSecurity, setIconBadge, badgeOf, onIconItemTap, open, leaveFor, showSettings }
}

export type HomeMenu = ReturnType<typeof createHomeMenu>
declare module '../framework/zorRovo' {
  interface Members { Home: HomeMenu }
}

export function buildHomeMenu(navigation: Navigation): HomeMenu {
  return (ZORRovo.Home = createHomeMenu(navigation))
}
