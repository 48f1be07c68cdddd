import { once } from 'node:events'
import { connect, createServer } from 'node:net'
import { pipeline } from 'node:stream'
import { setTimeout as pause } from 'node:timers/promises'

/** 3G on the road: 1.6 Mbit/s for everything together, and a while until an answer begins. */
const BYTES_A_MS = 200
const DELAY = 150

/** A line between a phone and what answers at this address. Nothing passes by it: neither workers nor kept files. */
export async function slowLine(url) {
  const { hostname, port } = new URL(url)
  const sockets = new Set()
  let isDown = false
  let free = 0

  async function* late(parts) {
    for await (const part of parts) {
      await pause(DELAY)
      yield part
    }
  }
  async function* slowly(parts) {
    for await (const part of parts) {
      const now = performance.now()
      free = Math.max(free, now) + part.length / BYTES_A_MS
      await pause(free - now)
      yield part
    }
  }

  const server = createServer((phone) => {
    if (isDown) return phone.destroy()
    const office = connect(Number(port), hostname)
    for (const socket of [phone, office]) {
      sockets.add(socket)
      socket.once('close', () => sockets.delete(socket))
    }
    pipeline(phone, late, office, () => {})
    pipeline(office, slowly, phone, () => {})
  })
  await once(server.listen(0, 'localhost'), 'listening')
  const breakOff = () => sockets.forEach((socket) => socket.destroy())

  return {
    url: `http://localhost:${server.address().port}`,
    /** A tunnel: what is under way is lost, and nothing comes through. */
    async drop(time) {
      isDown = true
      breakOff()
      await pause(time)
      isDown = false
    },
    close() {
      server.close()
      breakOff()
    },
  }
}
