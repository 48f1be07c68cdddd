import type { IconName } from '../../ui/icons'

/** Of several endings in a name, the one further down counts. */
const kinds: [ending: string, icon: IconName][] = [
  ['.jpg', 'picture'],
  ['.pdf', 'document'],
  ['.doc', 'document'],
  ['.xls', 'sheet'],
  ['.ppt', 'presentations'],
  ['.png', 'picture'],
  ['.gif', 'picture'],
  ['.tif', 'picture'],
  ['.mp4', 'film'],
  ['.m4v', 'film'],
  ['.mov', 'film'],
]

/** A name that only consists of an ending names no kind. */
export const fileIcon = (name: string): IconName =>
  kinds.findLast(([ending]) => name.toLowerCase().indexOf(ending) > 0)?.[1] ?? 'file'
