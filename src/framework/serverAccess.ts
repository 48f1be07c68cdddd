import { HttpFailure, post } from './http'

/** No answer came within the time-out. */
export const NO_ANSWER = -100
const NO_CONNECTION = -1

export interface ServerReply {
  /** The whole answer, a JSON document that the caller parses. */
  data: string
  errorNumber: number
  errorMessage: string
}

/** One request to the web service: its parameters in the address, a record as its body. */
export class ServerAccessObject {
  /** The time-out in seconds. */
  constructor(private readonly url: string, private readonly timeout: number) {}

  /** `parameters` are pairs, encoded already. When no answer comes, the reply holds an error number instead. */
  async setData(parameters: string, xml?: string): Promise<ServerReply> {
    try {
      const contentType = xml === undefined ? 'text/plain' : 'text/xml'
      const { text } = await post(`${this.url}?${parameters}`, xml, contentType, { timeout: this.timeout * 1000 })
      return { data: text, errorNumber: 0, errorMessage: '' }
    } catch (failure) {
      if (!(failure instanceof HttpFailure)) throw failure
      const errorNumber = failure.timedOut ? NO_ANSWER : failure.status || NO_CONNECTION
      return { data: '', errorNumber, errorMessage: failure.message }
    }
  }
}
