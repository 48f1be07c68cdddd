export function hasSafari(): boolean
