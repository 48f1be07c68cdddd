import { handleRequest } from '../../framework/commands'
import { load } from '../../framework/zorRovo'
import { Lang } from '../../lang/lang'
import { main } from '../../shell/main'
import type { Option } from './answerKinds'
import type { Question } from './lines'
import { opened } from './openActivity'

/** What an auditor notes and photographs of an answer, or of one of its options, until a task takes it over. */

export async function noteFinding({ cActivityDetailId, details }: Question, option?: Option): Promise<void> {
  const { cAccountStartEndTimeId } = opened
  const finding = { cAccountStartEndTimeId, cActivityDetailId, resultValue: option?.Id ?? 0 }
  const { askNote } = await load('Notes')
  await askNote({
    title: option?.name ?? details,
    text: await handleRequest('getFindingNote', finding),
    keep: (note) => handleRequest('saveFindingNote', { ...finding, note }),
  })
}

/** The answer comes as the user leaves the photos. */
export async function photographFinding(
  { cActivityDetailId, details }: Question,
  goBack: () => unknown,
  option?: Option,
): Promise<void> {
  const owner = {
    kind: 'taskDetailTemp',
    cAccountId: opened.activity.cAccountId,
    visit: opened.cAccountStartEndTimeId,
    Id: cActivityDetailId,
    answer: option?.Id ?? 0,
  } as const
  const camera = await load('Camera')
  const leadBack = (): void => main().showBackButton(Lang.trans('Done'), goBack)
  await camera.showPhotos(owner, leadBack, { title: option?.name ?? details })
}
