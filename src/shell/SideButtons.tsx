import { Show, type JSX } from 'solid-js'
import { device, isYUT } from '../framework/environment'
import { load } from '../framework/zorRovo'
import { Lang, type Phrase } from '../lang/lang'
import { Button, runAction } from '../ui'
import { chatButton } from './chatButton'
import type { HomeMenu } from './homeMenu'
import { isWorkLeft, reopenKept } from './keptWork'
import { createMediaQuery } from './mediaQuery'
import { showChat } from './showChat'
import { supportButton } from './supportButton'
import { leaveWork } from './unsavedWork'

/** Leads back to a visit or a picking that was left open, and names it where there is room. */
export const PendingButton = ({ home }: { home: HomeMenu }): JSX.Element => {
  const resumeVisit = async (): Promise<void> => (await load('Activity')).resumeVisit()
  async function open(): Promise<void> {
    // A visit goes on without a new login, but what was typed in it must not be begun anew.
    if (isWorkLeft()) return reopenKept()
    if (isYUT) await home.leaveFor('PickingMain', Lang.trans('mainPicking'))
    else leaveWork(() => runAction(resumeVisit))
  }
  return (
    <Show when={home.menu.hasUnfinished}>
      <Button id="pendingBtn" icon="warning" label={`${Lang.label('Pending')} ${home.menu.unfinished}`} onPress={open}>
        <span class="unfinished">
          <small>{Lang.trans(isYUT ? 'Pending' : 'Open visit')}</small>
          {home.menu.unfinished}
        </span>
      </Button>
    </Show>
  )
}

/** What colleagues have written while the chat was closed, and the way back to them where the menu has none. */
export const ChatButton = ({ home }: { home: HomeMenu }): JSX.Element => (
  <Show when={home.menu.badges.Chat || (chatButton.isShown && !home.menu.items.some(({ id }) => id === 'Chat'))}>
    <Button id="btnChatOn" icon="comments" label={Lang.trans('mainChat')} badge={home.menu.badges.Chat}
      onPress={() => showChat()} />
  </Show>
)

/** Whoever shares the screen with support sees so, wherever they are. */
export const SupportButton = (): JSX.Element => (
  <Show when={supportButton.isShown}>
    <Button id="btnSupport" icon="cloud_bolt" look={supportButton.isLit ? 'confirm' : 'plain'}
      label={Lang.trans('mainSupport')} onPress={async () => (await load('SendScreenConfig')).show()} />
  </Show>
)

/**
 * Unread messages, a running clock and unfinished work, wherever the user is. A phone shows
 * the first two on its menu only, and a menu that stands beside the work has the last.
 */
export function SideButtons(props: { home: HomeMenu; isDocked: boolean }): JSX.Element {
  const { home } = props
  const isUpright = createMediaQuery('(orientation: portrait)')
  const open = (id: string, phrase: Phrase) => (): Promise<void> => home.leaveFor(id, Lang.trans(phrase))
  const openClock = async (button: HTMLElement): Promise<void> => (await load('TimeSheetClockIn')).show(button)
  return (
    <>
      <Show when={!device.isPhone && home.badgeOf('Messages')}>
        <Button id="mainMailBtn" icon="mail" label={Lang.trans('mainMsg')} badge={home.badgeOf('Messages')}
          onPress={open('Messages', 'mainMsg')} />
      </Show>
      <Show when={!device.isPhone && isUpright() && home.badgeOf('TimeSheet')}>
        <Button id="mainTimeBtn" icon="time" label={Lang.trans('mainTimeSheet')}
          onPress={({ currentTarget }) => openClock(currentTarget)} />
      </Show>
      <SupportButton />
      <ChatButton home={home} />
      <Show when={!props.isDocked}><PendingButton home={home} /></Show>
    </>
  )
}
