/** The company's logo for its printed documents, as wide as they are. */
export const companyLogo = (
  slogan: string,
): string => `<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="150" viewBox="0 0 1000 150">
<rect width="1000" height="150" fill="#fff"/>
<g fill="none" stroke="#000" stroke-width="9" stroke-linecap="round" stroke-linejoin="round">
<path d="M245 25 295 50v50l-50 25-50-25V50zM195 50l50 26 50-26M245 76v49"/></g>
<text x="335" y="94" font-family="Arial, sans-serif" font-size="52" font-weight="700">${slogan}</text></svg>`
