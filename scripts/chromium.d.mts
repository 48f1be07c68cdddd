/**
 * Types for chromium.mjs; `findChromium` gives undefined when no browser is found.
 */
export function findChromium(): string | undefined
export const withoutAddressBar: string
