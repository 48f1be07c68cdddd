import type { General } from '../../database/models'
import type { QueryResult } from '../../framework/dataAccess'
import type { Member } from './routeData'

export interface Route extends Pick<General, 'Id' | 'name'> {
  /** Its place among the routes. */
  miscId: number
  /** How many customers it has. */
  miscId2: number
  /** -1 marks a temporary route. */
  code: number
}

export const getRoutesResultsVCF = ([routes]: [QueryResult]): Route[] => routes.records()

export const getRouteMembersVCF = ([members]: [QueryResult]): Member[] => members.records()
