/*
 * Builds the page section in which someone at the office chats with a device's user and watches
 * their screen. deskSection runs on the server and writes the HTML, with the source text of
 * workAtDesk and the addresses from placeOf in a script. In the browser that function sends over
 * the channel and listens to it in an endless loop. What it hears goes into said and sessions, and
 * show draws the page from these two and the chosen pair of people.
 */
import type { Database } from 'node-sqlite3-wasm'
import { config } from '../src/config'
import { channelKeys } from './channel'
import { colleagues } from './colleagues'
import { companies, type Company } from './companies'
import { escape } from './protocol'
import { SCREEN } from './screens'

/** Each company's people talk on a channel of their own. */
const placeOf = ({ cAccountId }: Company) => ({
  publishAt: `/publish/${channelKeys.PNpubKey}/${channelKeys.PNsubKey}/0/ZOR${cAccountId}/0/`,
  subscribeAt: `/v2/subscribe/${channelKeys.PNsubKey}/ZOR${cAccountId}/0`,
  screenAt: SCREEN,
})

/**
 * One reply of the channel: t.t is the time to ask from next, and in m each message has its
 * content in d and its own time in p.t.
 */
interface Heard {
  t: { t: string }
  m: { d: { type: string; to: string; from: string; data: { msg?: string; Id?: number | string } }; p: { t: string } }[]
}

/**
 * A colleague at the office, who is also the support agent. It runs in the page, as a program of its own on the
 * company's channel, so it can use nothing else of this file.
 */
function workAtDesk({ publishAt, subscribeAt, screenAt }: ReturnType<typeof placeOf>): void {
  // The server sends this function as text, so a name from the top of the module would be
  // undefined in the page. Whatever it needs from there has to come in as an argument that
  // survives JSON.
  const find = <T extends HTMLElement>(id: string): T => document.getElementById(id) as T
  const [me, partner, field] = [
    find<HTMLSelectElement>('deskMe'), find<HTMLSelectElement>('deskPartner'), find<HTMLInputElement>('deskMessage'),
  ]
  const picture = find<HTMLImageElement>('deskScreen')
  // Holds the chats of everybody on the channel; show picks out those between the two chosen
  // people, so changing the choice needs no new request.
  const said: { from: string; to: string; msg: string }[] = []
  /** Whose screens this agent sees or has asked for, and how that stands. */
  const sessions = new Map<string, string>()
  // Made anew for each opened page, so two windows listen under different names.
  const channel = `office-${crypto.randomUUID()}`

  function show(): void {
    const pair = [me.value, partner.value]
    // Both ends must belong to the pair, in either direction. The message goes in as textContent,
    // so markup in it is shown as plain text.
    const lines = said.filter(({ from, to }) => pair.includes(from) && pair.includes(to)).map(({ from, msg }) =>
      Object.assign(document.createElement('p'), {
        textContent: `${from}: ${msg}`, className: from === me.value ? 'own' : '',
      }))
    find('deskTalk').replaceChildren(...lines)
    lines.at(-1)?.scrollIntoView({ block: 'nearest' })
    find('deskState').textContent = sessions.get(partner.value) ?? ''
    // The alt text tells whose screen the picture holds. It stays hidden when another partner is
    // chosen or the session is no longer connected, even though the old image is still loaded.
    picture.hidden = picture.alt !== partner.value || sessions.get(partner.value) !== 'Connected'
  }

  async function publish(type: string, to: string, data: unknown): Promise<void> {
    // The message travels as the last part of the address, so it has to be encoded: a slash or
    // question mark in a chat would otherwise cut it short.
    const message = JSON.stringify({ type, to, from: me.value, data })
    if (!(await fetch(publishAt + encodeURIComponent(message))).ok) throw new Error('The channel refused the message')
  }

  function set(userName: string, state: string): void {
    sessions.set(userName, state)
    show()
  }

  // Takes old and new messages alike. Old chats refill the conversation, but only news may confirm
  // a delivery, load a screen or change a session; otherwise opening the page would replay what is
  // long over.
  function hear({ type, to, from, data }: Heard['m'][number]['d'], isNews: boolean): void {
    if (type === 'chat' && data.msg) {
      said.push({ from, to, msg: data.msg })
      if (isNews && to === me.value) void publish('delivered', from, 1)
    }
    // A refresh counts only after this page has asked. Once the state is "Ended" or "Refused",
    // late ones are ignored until the next request.
    if (isNews && type === 'refresh' && ['Asked', 'Connected'].includes(sessions.get(from) ?? '')) {
      // The time in the address makes each one new, so the browser fetches the current screen
      // instead of showing a cached one.
      Object.assign(picture, { src: `${screenAt}${encodeURIComponent(from)}?${Date.now()}`, alt: from })
      sessions.set(from, 'Connected')
    }
    // The channel also returns what this page has sent, so the agent's own actions must be left
    // out here. From the other side, -1 refuses and 2 ends the session.
    if (isNews && type === 'action' && sessions.has(from) && from !== me.value) {
      if (Number(data.Id) === -1) sessions.set(from, 'Refused')
      if (Number(data.Id) === 2) sessions.set(from, 'Ended by the user')
    }
    show()
  }

  async function listen(): Promise<void> {
    const wait = async (time: string): Promise<Heard> =>
      (await fetch(`${subscribeAt}?tt=${time}&tr=0&uuid=${channel}`)).json() as Promise<Heard>
    // Time 0 asks for the present moment, which divides old messages from news. BigInt compares
    // the times exactly, even where they have more digits than a number can hold.
    const opened = BigInt((await wait('0')).t.t)
    // From the first message that the channel still has.
    for (let time = '1'; ;) {
      try {
        const { t, m } = await wait(time)
        for (const { d, p } of m) hear(d, BigInt(p.t) > opened)
        // Moves on only after the whole reply is heard. When a request fails, the loop waits a
        // second and asks again from the same time, so no message is skipped.
        time = t.t
      } catch {
        await new Promise((resolve) => setTimeout(resolve, 1000))
      }
    }
  }

  find('deskForm').addEventListener('submit', (event) => {
    event.preventDefault()
    const msg = field.value.trim()
    // The sent text isn't added to said here; it appears when the channel brings it back. The
    // field is emptied after success only, so a refused message can be sent again.
    if (msg) void publish('chat', partner.value, { msg }).then(() => { field.value = '' })
  })
  find('deskAsk').addEventListener('click', () => {
    // The state has to be set before the request goes out, because hear drops a refresh from
    // someone who hasn't been asked.
    set(partner.value, 'Asked')
    void publish('action', partner.value, { Id: 1, fromchannel: channel })
  })
  find('deskEnd').addEventListener('click', () => {
    set(partner.value, 'Ended')
    void publish('action', partner.value, { Id: 2 })
  })
  for (const choice of [me, partner]) choice.addEventListener('change', show)
  void listen()
}

const LOOK = `
  #desk { display: grid; grid-template-columns: repeat(auto-fit, minmax(18rem, 1fr)); gap: 1rem }
  #deskTalk { height: 14rem; overflow: auto; border: 1px solid #8886; border-radius: .4rem; padding: .4rem .8rem }
  #deskTalk p { margin: .3rem 0; overflow-wrap: anywhere }
  #deskTalk .own { opacity: .7 }
  #deskMessage { flex: 1; min-width: 0 }
  #deskScreen { max-width: 100%; max-height: 40rem; border: 1px solid #8886 }`

/**
 * Writes to devices as one of the company's people, who is there as long as the page is open, and sees a user's screen.
 */
export function deskSection(db: Database, account = companies.sample.cAccountId): string {
  const all: Company[] = Object.values(companies)
  // An unknown company number falls back to the sample company, so the section can still be drawn.
  const company = all.find(({ cAccountId }) => cAccountId === account) ?? companies.sample
  const people = colleagues(db, 0)
  const options = (chosen: unknown): string => people.map(({ code, name }) => {
    const mark = code === chosen ? ' selected' : ''
    return `<option value="${escape(String(code))}"${mark}>${escape(`${name} (${code})`)}</option>`
  }).join('')
  const { username } = config.sampleAccount
  return `<style>${LOOK}</style>
    <form>
      <label>Company <select name="company" onchange="this.form.submit()">${all.map(({ cAccountId, name }) =>
        `<option value="${cAccountId}"${cAccountId === company.cAccountId ? ' selected' : ''}>${escape(name)}</option>`,
      ).join('')}</select></label>
    </form>
    <p>
      <label>As <select id="deskMe">${options(people.find(({ code }) => code !== username)?.code)}</select></label>
      <label>with <select id="deskPartner">${options(username)}</select></label>
    </p>
    <div id="desk">
      <div>
        <div id="deskTalk" role="log"></div>
        <form id="deskForm">
          <input id="deskMessage" aria-label="Message" placeholder="Message"><button>Send</button>
        </form>
      </div>
      <div>
        <form>
          <button type="button" id="deskAsk">Ask to see the screen</button>
          <button type="button" id="deskEnd">End</button>
          <output id="deskState"></output>
        </form>
        <img id="deskScreen" alt="" hidden>
      </div>
    </div>
    <script type="module">(${workAtDesk.toString()})(${JSON.stringify(placeOf(company))})</script>`
}
