import { createTurns } from '../../../framework/turns'

/**
 * What changes the open document as a whole runs one after the other: a document that is opened while another is being
 * saved must not get that one's number.
 */
export const { inTurn, untilAtRest } = createTurns()
