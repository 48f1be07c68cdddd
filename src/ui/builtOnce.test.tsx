/*
 * Mounts components around a part that counts how often it is made, and expects a count of one. A
 * component that read its JSX prop twice, say once to test it and once to show it, would make two.
 */
import { render } from 'solid-js/web'
import { expect, it, onTestFinished } from 'vitest'
import type { JSX } from 'solid-js'
import { Badge, Button, FormGroup, ListRow, Page, PressArea, Sheet } from './'
import { FullScreen } from './FullScreen'

const press = (): void => {}

/** A component reads its JSX as often as it names it, and each time it is made anew. */
it.each<[string, (part: () => JSX.Element) => JSX.Element]>([
  ['Badge', (part) => <Badge>{part()}</Badge>],
  ['Button', (part) => <Button onPress={press}>{part()}</Button>],
  ['FormGroup', (part) => <FormGroup title="Group">{part()}</FormGroup>],
  ['FullScreen', (part) => <FullScreen id="full" open title="Full" buttons={part()} onClose={press} />],
  ['ListRow', (part) => <ListRow onPress={press}>{part()}</ListRow>],
  ['the body of Page', (part) => <Page>{part()}</Page>],
  ['the controls of Page', (part) => <Page top={part()} />],
  ['the bottom bar of Page', (part) => <Page bottom={part()} />],
  ['PressArea', (part) => <PressArea onPress={press}>{part()}</PressArea>],
  ['Sheet', (part) => <Sheet open title="Sheet" onClose={press}>{part()}</Sheet>],
])('%s builds once what it is given', (_, holder) => {
  let built = 0
  // The count rises when the body runs, so a copy that never reaches the page is noticed too.
  const Part = (): JSX.Element => <i>{++built}</i>
  // `render` returns its disposer, which thus runs even when the expectation below fails.
  onTestFinished(render(() => holder(() => <Part />), document.body))
  expect(built).toBe(1)
})
