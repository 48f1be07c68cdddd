import { EVERY_REQUEST, faultKinds, type Faults } from './faults'

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }
const escape = (text: string) => text.replace(/[&<>"']/g, (sign) => escapes[sign])

const option = ([value, text]: [string, string]) => `<option value="${escape(value)}">${escape(text)}</option>`

/** The office's page for people: which failures are switched on, and a form that switches them. */
export function officePage(faults: Faults, requestKinds: string[]) {
  const on = [...faults].map(
    ([request, { kind, seconds }]) => `
      <li>
        <form method="post" action="/office/fault">
          <span><b>${escape(request)}</b>: ${escape(faultKinds[kind])}${kind === 'slow' ? ` (${seconds} s)` : ''}</span>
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
    </style>
  </head>
  <body>
    <h1>Back office</h1>
    <h2>Failures to try</h2>
    ${on.length ? `<ul>${on.join('')}</ul>` : '<p>None: every request gets its right answer.</p>'}
    <form method="post" action="/office/fault">
      <select name="request" aria-label="Request">${requests.map(option).join('')}</select>
      <select name="kind" aria-label="Failure">${Object.entries(faultKinds).map(option).join('')}</select>
      <button>Switch on</button>
    </form>
  </body>
</html>`
}
