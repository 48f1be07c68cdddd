/** Nothing in a message runs, whatever its markup holds. */
const RULES = "default-src 'none'; img-src https: data:; style-src 'unsafe-inline'"
/** Its text looks like the app's, on the ground of the screen, and is as large as the user wants text to be. */
const LOOK = `
  :root { color-scheme: light dark }
  @supports (-webkit-touch-callout: none) { html { font: -apple-system-body; -webkit-text-size-adjust: 100% } }
  body { margin: 0; padding: 4px 18px 18px; font: 1rem/1.5 system-ui, sans-serif; overflow-wrap: anywhere }
  td, th { overflow-wrap: break-word }
  @media (width < 30rem) { table { font-size: 0.8125rem } }
  img { max-width: 100%; height: auto }`

/** A message's body as a page of its own, with its lines as the office wrote them. Links open beside the app. */
export const messagePage = (body: string): string => `<!doctype html><meta charset="utf-8">
  <meta http-equiv="Content-Security-Policy" content="${RULES}">
  <base target="_blank"><style>${LOOK}</style><body>${body.replace(/\r\n|\n|\r/g, '<br>')}`
