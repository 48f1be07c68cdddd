/** The company's logo for its printed documents, with room for its name: as wide as they are. */
export const companyLogo = (name: string): string => `<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="200" viewBox="0 0 1000 200">
<rect width="1000" height="200" fill="#fff"/>
<g fill="none" stroke="#000" stroke-width="12" stroke-linecap="round" stroke-linejoin="round">
<path d="M100 30 170 66v72l-70 36-70-36V66zM30 66l70 38 70-38M100 104v70"/></g>
<text x="210" y="125" font-family="Arial, sans-serif" font-size="64" font-weight="700">${name}</text></svg>`
