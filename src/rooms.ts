/**
 * What is there from the start: the ground's own records, and the screens that each room builds on first
 * use. A room's `screens.ts` is found by its name.
 */
import './database/models'
import './sync/syncMembers'

import.meta.glob('./{sync,features}/**/screens.ts', { eager: true })
