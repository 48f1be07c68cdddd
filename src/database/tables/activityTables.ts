/** The retention clean-up copies whole rows into the backup tables, so these have the same columns. */
const result = {
  cActivityResultId: 'INTEGER PRIMARY KEY', cAccountId: 'INTEGER', cActivityId: 'INTEGER', cActivityGroupId: 'INTEGER',
  cActivityTypeId: 'INTEGER', cActivityStatusId: 'INTEGER', cActivityCycleId: 'INTEGER',
  cAccountStartEndTimeId: 'INTEGER', name: 'VARCHAR(60)', cImpActivityResultId: 'INTEGER', miscId: 'INTEGER',
  startDateTime: 'DATETIME', endDateTime: 'DATETIME', modifyDateTime: 'DATETIME', insertDateTime: 'DATETIME',
  SyncFlag: 'TINYINT',
  /** By which the history names it, once it was sent. */
  officeResultId: 'INTEGER',
}
/**
 * Serves both the live table and its backup, so a column added here reaches both; the clean-up
 * names the live table's columns on both sides of its copy. An answer has no date or sent mark of
 * its own: it moves and expires with the result that cActivityResultId names, and so must be
 * copied and deleted while that result is still there. AUTOINCREMENT matters because the copy
 * replaces a backup row with the same key: SQLite doesn't hand out the number of a moved answer
 * again, as long as the table's counter isn't set back.
 */
const answer = {
  cActivityResultDetailId: 'INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT', cActivityResultId: 'INTEGER',
  cActivityDetailId: 'INTEGER', resultValueTypeId: 'INTEGER', cItemId: 'INTEGER', resultValue: 'INTEGER',
  resultValue2: 'INTEGER', miscValue: 'INTEGER', miscValue2: 'VARCHAR(512)', resultValueDisplay: 'VARCHAR(4)',
  resultValue2Display: 'VARCHAR(4)', code: 'VARCHAR(20)', auditValue: 'VARCHAR(60)', auditValueDisplay: 'VARCHAR(60)',
  /** A quantity as it was entered: "7U" of single units. */
  miscValueDisplay: 'VARCHAR(12)',
}

/** Store-visit activities, their results and history, and the racks in stores. */
export const activityTables = {
  cActivity: {
    cActivityId: 'INTEGER PRIMARY KEY', cActivityTypeId: 'INTEGER', cActivityGroupId: 'INTEGER', frequency: 'INTEGER',
    name: 'VARCHAR(60)', required: 'TINYINT', assignToAll: 'TINYINT', sortId: 'INTEGER', active: 'TINYINT',
  },
  cActivityAccount: {
    cActivityAccountId: 'INTEGER PRIMARY KEY', cActivityId: 'INTEGER', cAccountId: 'INTEGER', active: 'TINYINT',
  },
  cActivityGroup: { cActivityGroupId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cActivityCycle: {
    cActivityCycleId: 'INTEGER PRIMARY KEY', manufacturerId: 'INTEGER', name: 'VARCHAR(60)', dateFrom: 'DATETIME',
    dateTo: 'DATETIME', active: 'TINYINT',
  },
  cActivityCycleXref: {
    cActivityCycleXrefId: 'INTEGER PRIMARY KEY', cActivityId: 'INTEGER', cActivityCycleId: 'INTEGER', active: 'TINYINT',
  },
  cActivitySchedule: {
    cActivityScheduleId: 'INTEGER PRIMARY KEY', cActivityScheduleStatusId: 'INTEGER', cActivityId: 'INTEGER',
    cAccountId: 'INTEGER', comment: 'VARCHAR(128)', startDate: 'DATETIME', endDate: 'DATETIME', active: 'TINYINT',
  },
  cActivityDetail: {
    cActivityDetailId: 'INTEGER PRIMARY KEY', cActivityId: 'INTEGER', cActivityLegendId: 'INTEGER', cItemId: 'INTEGER',
    lineNumber: 'INTEGER', details: 'VARCHAR(255)', parentId: 'INTEGER', parentResult: 'INTEGER',
    cOperatorId: 'INTEGER', autoFill: 'TINYINT', autoFillValue: 'VARCHAR(60)', autoFillType: 'INTEGER',
    isNew: 'TINYINT', active: 'TINYINT',
  },
  cActivityDetailMisc: {
    cActivityDetailMiscId: 'INTEGER PRIMARY KEY', cActivityDetailId: 'INTEGER', intVal: 'INTEGER', intVal2: 'INTEGER',
    decVal: 'DEC(6,4)', decVal2: 'DEC(6,4)', dateVal: 'DATETIME', dateVal2: 'DATETIME', varVal: 'VARCHAR(60)',
    varVal2: 'VARCHAR(60)', active: 'TINYINT',
  },
  cActivityLegend: {
    cActivityLegendId: 'INTEGER PRIMARY KEY', cActivityLegendTypeId: 'INTEGER', name: 'VARCHAR(120)',
    minValue: 'INTEGER', maxValue: 'INTEGER', active: 'TINYINT',
  },
  cActivityLegendXref: {
    cActivityLegendXrefId: 'INTEGER PRIMARY KEY', cActivityLegendId: 'INTEGER', name: 'VARCHAR(60)', active: 'TINYINT',
    SyncFlag: 'TINYINT',
  },
  cActivityResult: result,
  cActivityResultBak: result,
  cActivityResultDetail: answer,
  cActivityResultDetailBak: answer,
  cActivityResultMisc: {
    cActivityResultId: 'INTEGER PRIMARY KEY', intVal: 'INTEGER', intVal2: 'INTEGER', decVal: 'DEC(6,4)',
    decVal2: 'DEC(6,4)', dateVal: 'DATETIME', dateVal2: 'DATETIME', varVal: 'VARCHAR(60)', varVal2: 'VARCHAR(60)',
    memo: 'VARCHAR(256)',
  },
  /** The page that a customer gets of a commitment, as it was signed, until it is mailed. */
  cActivityRecap: {
    cActivityResultId: 'INTEGER PRIMARY KEY', recipients: 'VARCHAR(256)', page: 'TEXT', SyncFlag: 'TINYINT',
  },
  cActivityResultDetailHistory: {
    cActivityResultDetailHistoryId: 'INTEGER PRIMARY KEY', cAccountId: 'INTEGER', cActivityId: 'INTEGER',
    cActivityDetailId: 'INTEGER', cActivityResultIdH1: 'INTEGER', cActivityResultDetailIdH1: 'INTEGER',
    resultValueH1: 'INTEGER', miscValueH1: 'INTEGER', miscValue2H1: 'VARCHAR(256)',
    resultValueDisplayH1: 'VARCHAR(256)', cActivityResultIdH2: 'INTEGER', cActivityResultDetailIdH2: 'INTEGER',
    resultValueH2: 'INTEGER', miscValueH2: 'INTEGER', miscValue2H2: 'VARCHAR(256)',
    resultValueDisplayH2: 'VARCHAR(256)', cActivityResultIdH3: 'INTEGER', cActivityResultDetailIdH3: 'INTEGER',
    resultValueH3: 'INTEGER', miscValueH3: 'INTEGER', miscValue2H3: 'VARCHAR(256)',
    resultValueDisplayH3: 'VARCHAR(256)',
  },
  cActivityRackXref: {
    cActivityRackXrefId: 'INTEGER NOT NULL PRIMARY KEY', cActivityId: 'INTEGER',
    cItemRetailRackLocationXrefId: 'INTEGER', cAccountId: 'INTEGER', name: 'VARCHAR(20)', quantity: 'INTEGER',
    active: 'TINYINT', SyncFlag: 'TINYINT',
  },
  cItemRetailStatus: {
    cItemRetailStatusId: 'INTEGER PRIMARY KEY', code: 'VARCHAR(2)', shortDescription: 'VARCHAR(20)',
    defaultValue: 'TINYINT', active: 'TINYINT',
  },
  cItemRetailAuthGrid: {
    cItemRetailAuthGridId: 'INTEGER PRIMARY KEY', cAccountId: 'INTEGER', name: 'VARCHAR(60)', active: 'TINYINT',
  },
  cItemRetailRack: { cItemRetailRackId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cItemRetailLocation: { cItemRetailLocationId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cItemRetailRackLocationXref: {
    cItemRetailRackLocationXrefId: 'INTEGER PRIMARY KEY', cItemRetailAuthGridId: 'INTEGER',
    cItemRetailRackId: 'INTEGER', cItemRetailLocationId: 'INTEGER', active: 'TINYINT',
  },
  cItemRetailRackLocationItemXref: {
    cItemRetailRackLocationItemXrefId: 'INTEGER PRIMARY KEY', cItemRetailRackLocationXrefId: 'INTEGER',
    cItemId: 'INTEGER', chainCode: 'VARCHAR(20)', deptCode: 'VARCHAR(20)', price: 'DEC(6,4)', row: 'INTEGER',
    col: 'INTEGER', isNew: 'INTEGER', active: 'TINYINT',
  },
}
