import { EVERY_REQUEST, faultKinds, type Fault, type Faults } from './faults'
import { escape } from './protocol'

const particulars = ({ kind, seconds, record }: Fault) => (kind === 'slow' ? ` (${seconds} s)` : kind === 'refusedRecord' ? ` (${record || 'every one'})` : '')

const option = ([value, text]: [string, string]) => `<option value="${escape(value)}">${escape(text)}</option>`

/** The office's page for people: what it received, which failures are switched on, and a form that switches them. */
export function officePage(faults: Faults, requestKinds: string[], received: string) {
  const on = [...faults].map(
    ([request, fault]) => `
      <li>
        <form method="post" action="/office/fault">
          <span><b>${escape(request)}</b>: ${escape(faultKinds[fault.kind] + particulars(fault))}</span>
          <input type="hidden" name="request" value="${escape(request)}">
          <button name="kind" value="none">Switch off</button>
        </form>
      </li>`,
  )
  const requests = [[EVERY_REQUEST, 'Every request'] as [string, string], ...requestKinds.map((kind): [string, string] => [kind, kind])]
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>Back office</title>
    <style>
      body { font: 16px/1.5 system-ui, sans-serif; max-width: 42rem; margin: 2rem auto; padding: 0 1rem; color-scheme: light dark }
      select, button, input { font: inherit; padding: .3rem .6rem }
      li form { display: flex; gap: .6rem; align-items: center; margin: .4rem 0 }
      summary { padding: .3rem 0; cursor: pointer }
      table { border-collapse: collapse; margin: .2rem 0 .8rem; display: block; overflow-x: auto }
      th, td { text-align: start; vertical-align: top; padding: .1rem .8rem .1rem 0; font-weight: normal }
      th { opacity: .7 }
      td { white-space: pre-wrap }
    </style>
  </head>
  <body>
    <h1>Back office</h1>
    <h2>Failures to try</h2>
    ${on.length ? `<ul>${on.join('')}</ul>` : '<p>None: every request gets its right answer.</p>'}
    <form method="post" action="/office/fault">
      <select name="request" aria-label="Request">${requests.map(option).join('')}</select>
      <select name="kind" aria-label="Failure">${Object.entries(faultKinds).map(option).join('')}</select>
      <input name="record" placeholder="Refused record" aria-label="The device's id of the refused record" size="14">
      <button>Switch on</button>
    </form>
    <h2>Received</h2>
    ${received}
  </body>
</html>`
}
