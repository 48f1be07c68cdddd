import { bGetSetting } from '../database/settings'
import { device } from '../framework/environment'
import { spokenQuantity } from './spokenNumbers'

let speaker: AudioContext | undefined
const loaded = new Map<string, Promise<AudioBuffer>>()
const openSpeaker = (): AudioContext => (speaker ??= new AudioContext({ latencyHint: 'interactive' }))

/** What a tap opens comes first. A browser still takes this for the tap's own doing. */
const AFTER_TAP = 700

/** A browser lets a page play only once the user has touched it, and again after a phone call. */
export function openSpeakerOnTouch(): void {
  if (device.platform === 'desktop') return
  const wake = (): void => { if (openSpeaker().state !== 'running') void openSpeaker().resume() }
  // The first time takes up to half a second, during which nothing else happens.
  addEventListener('click', () => { if (speaker) wake(); else setTimeout(wake, AFTER_TAP) }, { capture: true })
}

async function loadSound(name: string): Promise<AudioBuffer> {
  const reply = await fetch(`sounds/${name}.mp3`)
  if (!reply.ok) throw new Error(`No sound ${name}`)
  return openSpeaker().decodeAudioData(await reply.arrayBuffer())
}

/** Plays a sound to its end; one that can't be played is left out. Sounds may overlap. */
export async function playAudio(name: string): Promise<void> {
  if (device.platform === 'desktop') return
  if (!loaded.has(name)) loaded.set(name, loadSound(name))
  let buffer: AudioBuffer | undefined
  try {
    buffer = await loaded.get(name)
  } catch {
    // Asked for again, the file may be there.
    loaded.delete(name)
  }
  const to = openSpeaker()
  // Kept for later, it would answer something long past.
  if (!buffer || to.state !== 'running') return
  const source = new AudioBufferSourceNode(to, { buffer })
  source.connect(to.destination)
  await new Promise((ended) => {
    source.onended = ended
    source.start()
  })
}

const playLater = (name: string, delay: number): void =>
  void (delay ? setTimeout(() => void playAudio(name), delay) : playAudio(name))

/** Answers a scanned code: found, or not. */
export const playScan = (error = false): void => playLater(error ? 'alert' : 'scan', 0)

/** Speaks a quantity, against the ordered one if there is one. */
export function playNumber(value: number, target?: number): void {
  for (const { name, after } of spokenQuantity(value, target)) playLater(name, after)
}

/** The app's own signals and the key click belong to the app on iOS. */
export function playSound(name: string, delay = 0): void {
  if (device.platform === 'ios') playLater(name, delay)
}

let keySound = false
/** Whether users want to hear what their fingers do. */
export const hasKeySound = (): boolean => keySound
export const setKeySound = (): void => {
  keySound = bGetSetting('ClickSoundEnable')
}

export function playTock(force = false): void {
  if (keySound || force) playSound('click')
}
