export { activityStatus, activityType, isAudit } from '../../database/activityCodes'
