/** What the notes share with the screens around them. */
export const notes = {
  /** The customer whose notes and call log are listed and written. */
  selectAccountId: 0,
}
