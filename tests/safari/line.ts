import { connect, createServer, type AddressInfo, type Socket } from 'node:net'

const DROP = 2000

/** A line to the office that is gone for two seconds once something is asked for. */
export async function openLine(office: string, whatIsLost: RegExp) {
  const sockets = new Set<Socket>()
  const breakOff = (): void => sockets.forEach((socket) => socket.destroy())
  let back = 0
  const server = createServer((device) => {
    if (Date.now() < back) return void device.destroy()
    const onward = connect(Number(new URL(office).port), '127.0.0.1')
    for (const [socket, other] of [[device, onward], [onward, device]]) {
      sockets.add(socket)
      socket.on('error', () => {}).on('close', () => {
        sockets.delete(socket)
        other.destroy()
      })
    }
    device.on('data', (question) => {
      if (back || !whatIsLost.test(question.toString('latin1'))) return
      back = Date.now() + DROP
      breakOff()
    })
    device.pipe(onward).pipe(device)
  })
  await new Promise<void>((open) => server.listen(0, '127.0.0.1', open))
  return {
    url: `http://localhost:${(server.address() as AddressInfo).port}`,
    isBack: (): boolean => back > 0 && Date.now() > back,
    close(): void {
      server.close()
      breakOff()
    },
  }
}
