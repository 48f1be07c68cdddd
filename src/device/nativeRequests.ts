import { createStore, produce } from 'solid-js/store'
import { makeCall } from '../framework/nativeMessages'

interface NativeRequest {
  time: Date
  service: string
  action: string
  data?: object
}

const KEPT = 100
const [requests, setRequests] = createStore<NativeRequest[]>([])

/** What the app wanted of the device that no browser can do, the latest first. */
export const nativeRequests = requests

/** Hands a wish to the native container around the page, if there is one, and writes it down for whoever looks. */
export function askNative(service: string, action: string, data?: object): void {
  makeCall(`${service}.${action}`, data ? JSON.stringify(data) : '')
  setRequests(produce((list) => {
    list.unshift({ time: new Date(), service, action, data })
    list.splice(KEPT)
  }))
}
