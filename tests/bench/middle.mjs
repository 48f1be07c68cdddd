/**
 * Sorts the caller's array in place; four times give the third.
 */
export const middle = (times) => times.sort((a, b) => a - b)[Math.floor(times.length / 2)]
