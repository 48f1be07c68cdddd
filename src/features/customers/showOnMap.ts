import type { Contact } from '../../database/models'
import { Lang, type Phrase } from '../../lang/lang'
import { openScreen } from '../../shell/openScreen'
import { warn } from '../../ui'

const MOST = 50

/** Shows the listed customers on the map; `refusal` is the phrase for none, and for more than it takes. */
export async function showOnMap(listed: readonly Contact[], refusal: Phrase): Promise<void> {
  if (listed.length === 0 || listed.length > MOST) return warn(Lang.trans(refusal))
  await openScreen('Map', (map) => map.initMap(listed))
}
