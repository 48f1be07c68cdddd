/*
 * Builds the back office's page as one HTML text from the faults that are switched on, the kinds
 * of request and two parts made elsewhere. It changes nothing itself: its forms post to
 * /office/fault, one for each active fault to switch it off and one to switch on another. Names
 * and texts of faults pass through escape before they enter the page.
 */
import { EVERY_REQUEST, faultKinds, type Fault, type Faults } from './faults'
import { escape } from './protocol'

/**
 * Begins with a space because it is joined straight to the fault's text: " (5 s)", " (number 12)"
 * or, when no record is given, " (every one)". Other kinds add nothing.
 */
const particulars = ({ kind, seconds, record }: Fault) => (kind === 'slow'
  ? ` (${seconds} s)`
  : kind === 'refusedRecord' ? ` (${record ? `number ${record}` : 'every one'})` : '')

const titleOf = (request: string) => (request === EVERY_REQUEST ? 'Every request' : request)

const option = (value: string, text: string) => `<option value="${escape(value)}">${escape(text)}</option>`

/** The office's page for people: what it received, a desk from which to talk to users, and the failures to try. */
export function officePage(faults: Faults, requestKinds: string[], { desk, received }: {
  /**
   * Both parts go into the page as finished HTML, so their builders must have escaped the texts
   * within.
   */
  desk: string
  received: string
}) {
  // The hidden field names the request, and the button itself sends the kind "none".
  const on = [...faults].map(
    ([request, fault]) => `
      <li>
        <form method="post" action="/office/fault">
          <span><b>${escape(titleOf(request))}</b>: ${escape(faultKinds[fault.kind] + particulars(fault))}</span>
          <input type="hidden" name="request" value="${escape(request)}">
          <button name="kind" value="none">Switch off</button>
        </form>
      </li>`,
  )
  // The entry for every request comes first, so the browser preselects it.
  const requests = [EVERY_REQUEST, ...requestKinds].map((request) => option(request, titleOf(request)))
  const failures = Object.entries(faultKinds).map(([kind, text]) => option(kind, text))
  // The style shows the record's field only while `refusedRecord` is chosen. Hiding it does not
  // keep it out of the form: whatever was typed there is still sent.
  return `<!doctype html>
<html lang="en">
  <head>
    <meta charset="utf-8">
    <meta name="viewport" content="width=device-width">
    <title>Back office</title>
    <style>
      :root { color-scheme: light dark; font: 16px/1.5 system-ui, sans-serif }
      body { max-width: 52rem; margin: 2rem auto; padding: 0 1rem }
      h1 { font-size: 1.6rem }
      h2 { font-size: 1.2rem; margin-top: 2rem }
      form { display: flex; flex-wrap: wrap; gap: .6rem; align-items: center; margin: .4rem 0 }
      select, button, input { font: inherit; padding: .3rem .6rem; max-width: 100%; box-sizing: border-box }
      form:not(:has([value=refusedRecord]:checked)) [name=record] { display: none }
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
      <select name="request" aria-label="Request">${requests.join('')}</select>
      <select name="kind" aria-label="Failure">${failures.join('')}</select>
      <input name="record" size="30" placeholder="Number on the device (none: all)"
        aria-label="The number of the record on the device">
      <button>Switch on</button>
    </form>
    <h2>Users</h2>
    ${desk}
    <h2>Received</h2>
    ${received}
  </body>
</html>`
}
