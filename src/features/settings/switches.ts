import { bGetSetting, SaveSetting } from '../../database/settings'
import type { OwnChoice } from '../../sync/login/login'

/** What is on or off. */
export interface Switch {
  label: string
  isOn: () => boolean
  turn: (on: boolean) => unknown
  isOffered?: () => boolean
}

/** `follows` is what the new value needs to take effect. */
export const switchOf = (key: OwnChoice, follows?: (on: boolean) => unknown): Pick<Switch, 'isOn' | 'turn'> => ({
  isOn: () => bGetSetting(key),
  async turn(on) {
    await SaveSetting(key, String(on))
    await follows?.(on)
  },
})
