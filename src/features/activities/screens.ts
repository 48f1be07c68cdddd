import type { OpenActivity } from './openActivity'

export interface ActivityDetail {
  /**
   * Opens an activity of a visit over the list that it was tapped in. `goBack` leads there again, once what was recorded is
   * stored or given up; the list then reads anew. A note stays over the list, and `goBack` runs once it is read and stored.
   */
  initActivityDetail(opened: OpenActivity, goBack: () => unknown): Promise<void>
}

declare module '../../framework/zorRovo' {
  interface Members { ActivityDetail: ActivityDetail }
}
