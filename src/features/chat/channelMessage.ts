/** What devices and support agents of a company send each other. Other programs read it as well. */
export interface ChannelMessage {
  type: string
  /** A user name, or "all". */
  to: string
  from: string
  data: unknown
}

export const ALL = 'all'

export type Publish = (type: string, to: string, data: unknown) => Promise<void>
