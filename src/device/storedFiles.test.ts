/*
 * Checks in which folder the file of a row is looked for, by its type, id and name.
 */
import { expect, it } from 'vitest'
import { setEdition } from '../framework/environment'
import { fileType, pathOfFile } from './storedFiles'

// Id 870 with 870.jpg is the office's own naming, so that photo lies with the documents; any other
// name means the photos folder.
it.each([
  ['a photo made here', fileType.photo, -4, '123_456_rep.jpg', 'photos/123_456_rep.jpg'],
  ['a photo that the office knows under its own number', fileType.photo, 870, '123_456_rep.jpg', 'photos/123_456_rep.jpg'],
  ['a photo that came from the office', fileType.photo, 870, '870.jpg', 'ZORPlus/870.jpg'],
  ['a signed contract', fileType.contract, -5, 'A 17.pdf', 'ZORPlus/A 17.pdf'],
  ['a saved report', fileType.report, -6, 'rpt6.pdf', 'ZORPlus/rpt6.pdf'],
  ['a document, whatever the office calls it', 12, 871, '../photos/871.pdf', 'ZORPlus/871.pdf'],
])('finds %s', (_, cFileTypeId, cFileId, nameFile, path) => {
  setEdition(5)
  expect(pathOfFile({ cFileId, cFileTypeId, nameFile })).toBe(path)
})
