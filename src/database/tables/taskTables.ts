/** The call log, contracts, tasks, audits, scan history, item groups, the promotion calendar and two work tables. */
export const taskTables = {
  cStatus: { cStatusId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)' },
  cOrderCallGroupLog: {
    cOrderCallGroupLogId: 'INTEGER NOT NULL PRIMARY KEY AUTOINCREMENT', cOrderCallGroupStatusId: 'INTEGER',
    cOrderCallGroupStatus: 'VARCHAR(100)', cAccountId: 'INTEGER', note: 'VARCHAR(2048)', LogDate: 'DATETIME',
    SyncFlag: 'TINYINT', mayHaveArrived: 'TINYINT',
  },
  cOrderCallGroupStatus: { cOrderCallGroupStatusId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cContractNumber: {
    cContractNumberId: 'INTEGER PRIMARY KEY', cContractId: 'INTEGER', number: 'VARCHAR(60)', active: 'TINYINT',
    SyncFlag: 'TINYINT',
  },
  cContract: {
    cContractId: 'INTEGER PRIMARY KEY', cActivityId: 'INTEGER', name: 'VARCHAR(60)', description: 'VARCHAR(256)',
    parentId: 'INTEGER', active: 'TINYINT',
  },
  cContractFileXref: {
    cContractFileXrefId: 'INTEGER PRIMARY KEY', cContractId: 'INTEGER', cAccountId: 'INTEGER',
    cContractNumberId: 'INTEGER', cFileId: 'INTEGER', active: 'TINYINT', syncFlag: 'TINYINT',
  },
  cContractFieldType: { cContractFieldTypeId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cContractField: {
    cContractFieldId: 'INTEGER PRIMARY KEY', cContractFieldTypeId: 'INTEGER', name: 'VARCHAR(60)',
    source1: 'VARCHAR(60)', source2: 'VARCHAR(60)', formatfn: 'VARCHAR(256)', required: 'TINYINT', active: 'TINYINT',
  },
  cContractData: {
    cContractDataId: 'INTEGER PRIMARY KEY', cContractId: 'INTEGER', cContractFieldId: 'INTEGER', misc1Id: 'INTEGER',
    misc2Id: 'INTEGER', pageNumber: 'INTEGER', posx: 'INTEGER', posy: 'INTEGER', width: 'INTEGER', height: 'INTEGER',
    fontSize: 'INTEGER', active: 'TINYINT',
  },
  cOperator: { cOperatorId: 'INTEGER PRIMARY KEY', code: 'VARCHAR(4)', name: 'VARCHAR(60)', active: 'TINYINT' },
  cTask: {
    cTaskId: 'INTEGER PRIMARY KEY', cTaskPriorityId: 'INTEGER NOT NULL', cTaskStatusId: 'INTEGER NOT NULL',
    cTaskTypeId: 'INTEGER NOT NULL', cTaskCategoryId: 'INTEGER NOT NULL', cTaskNo: 'varchar(20) NULL',
    name: 'varchar(60) NOT NULL', createdBy: 'INTEGER NOT NULL', assignedTo: 'INTEGER NULL', managerId: 'INTEGER NULL',
    closedBy: 'INTEGER NULL', taskDateTime: 'datetime NOT NULL', dueDateTime: 'datetime NULL',
    closedDateTime: 'datetime NULL', note: 'varchar(2048) NULL', miscText1: 'varchar(60) NULL',
    estimatedWorkTime: 'DEC(6,4) NULL', actualWorkTime: 'DEC(6,4) NULL', active: 'bit NOT NULL',
    modifyDateTime: 'datetime NULL', insertDateTime: 'datetime NULL', createdByName: 'VARCHAR(60)',
    assignedToName: 'VARCHAR(60)', managerName: 'VARCHAR(60)', closedByName: 'VARCHAR(60)', cAccountId: 'INTEGER NULL',
    accountName: 'VARCHAR(60)', lastVisit: 'datetime', SyncFlag: 'TINYINT',
  },
  cTaskDetail: {
    cTaskDetailId: 'INTEGER PRIMARY KEY', cTaskId: 'INTEGER', refId: 'INTEGER NULL',
    cTaskQuestionId: 'INTEGER NOT NULL', cTaskAnswerId: 'INTEGER NULL', name: 'varchar(255) NOT NULL',
    note: 'varchar(512) NULL', questionName: 'varchar(60) NOT NULL', questionCode: 'varchar(10) NULL',
    answerName: 'varchar(60) NULL', answerCode: 'varchar(10) NULL', answerBy: 'INTEGER NULL',
    answerDateTime: 'datetime NULL', active: 'bit NOT NULL', modifyDateTime: 'datetime NULL',
    insertDateTime: 'datetime NULL', SyncFlag: 'TINYINT',
  },
  cTaskDetailTmp: {
    cActivityDetailId: 'INTEGER', resultValue: 'INTEGER', cTaskFileId: 'INTEGER', note: 'varchar(512)',
    insertDateTime: 'datetime', cAccountStartEndTimeId: 'INTEGER',
    /** The line that has taken the finding over; such a row says nothing else. */
    cTaskDetailId: 'INTEGER',
  },
  cTaskNote: {
    cTaskNoteId: 'INTEGER PRIMARY KEY', cTaskId: 'INTEGER', createdBy: 'INTEGER', noteDate: 'DATETIME',
    note: 'VARCHAR(2048)', active: 'TINYINT', modifyDateTime: 'datetime NULL', insertDateTime: 'datetime NULL',
    createdByName: 'VARCHAR(60)', SyncFlag: 'TINYINT',
  },
  cTaskFile: {
    cTaskFileId: 'INTEGER PRIMARY KEY', cTaskFileTypeId: 'INTEGER', cAccountId: 'INTEGER', title: 'VARCHAR(50)',
    nameFile: 'VARCHAR(100)', refNumber: 'VARCHAR(20)', active: 'TINYINT', modifyDateTime: 'datetime NULL',
    insertDateTime: 'datetime NULL', SyncFlag: 'INTEGER',
  },
  cTaskFileType: { cTaskFileType: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', parentId: 'INTEGER', active: 'TINYINT' },
  cTaskFileXref: {
    cTaskFileXrefId: 'INTEGER PRIMARY KEY', cTaskFileId: 'INTEGER', cTaskId: 'INTEGER', active: 'TINYINT',
    modifyDateTime: 'datetime NULL', insertDateTime: 'datetime NULL', SyncFlag: 'TINYINT',
  },
  cTaskDetailFileXref: {
    cTaskDetailFileXrefId: 'INTEGER PRIMARY KEY', cTaskFileId: 'INTEGER', cTaskDetailId: 'INTEGER', active: 'TINYINT',
    modifyDateTime: 'datetime NULL', insertDateTime: 'datetime NULL', SyncFlag: 'TINYINT',
  },
  cTaskQuestion: {
    cTaskQuestionId: 'INTEGER PRIMARY KEY', refId: 'INTEGER', code: 'varchar(10) NULL', name: 'varchar(60) NULL',
    active: 'bit NOT NULL', cUserDBId: 'INTEGER', modifyDateTime: 'datetime NULL', insertDateTime: 'datetime NULL',
    SyncFlag: 'TINYINT',
  },
  cTaskAnswer: {
    cTaskAnswerId: 'INTEGER PRIMARY KEY', cTaskQuestionId: 'INTEGER', refId: 'INTEGER', code: 'varchar(10) NULL',
    name: 'varchar(60) NULL', active: 'bit NOT NULL', cUserDBId: 'INTEGER', modifyDateTime: 'datetime NULL',
    insertDateTime: 'datetime NULL', SyncFlag: 'TINYINT',
  },
  cTaskStatus: { cTaskStatusId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cTaskPriority: { cTaskPriorityId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cTaskType: { cTaskTypeId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cTaskCategory: { cTaskCategoryId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cAudit: { cAuditId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60)', active: 'TINYINT' },
  cAuditQuestion: {
    cAuditQuestionId: 'INTEGER PRIMARY KEY', cAuditId: 'INTEGER', code: 'VARCHAR(5)', name: 'VARCHAR(60)',
    isDefault: 'TINYINT', active: 'TINYINT',
  },
  cAuditAnswer: {
    cAuditAnswerId: 'INTEGER PRIMARY KEY', cAuditQuestionId: 'INTEGER', code: 'VARCHAR(5)', name: 'VARCHAR(60)',
    active: 'TINYINT',
  },
  cActivityDetailAuditXref: {
    cActivityDetailAuditXrefId: 'INTEGER PRIMARY KEY', cActivityDetailId: 'INTEGER', cAuditId: 'INTEGER',
    auditResultValue: 'VARCHAR(60)', cOperatorId: 'INTEGER', active: 'TINYINT',
  },
  cActivityResultScanHistory: {
    cActivityResultScanHistoryId: 'INTEGER PRIMARY KEY', cAccountId: 'INTEGER NOT NULL', cItemId: 'INTEGER NULL',
    accountActive: 'TINYINT NULL', itemActive: 'TINYINT NULL', cActivityResultDetailIdH1: 'INTEGER NULL',
    activityDateH1: 'DATE NULL', resultValueH1: 'INTEGER NOT NULL', resultValueDisplayH1: 'VARCHAR(2) NULL',
    accountRepIdH1: 'INTEGER NOT NULL', accountRepH1: 'VARCHAR(50) NULL', cActivityResultDetailIdH2: 'INTEGER NULL',
    activityDateH2: 'DATE NULL', resultValueH2: 'INTEGER NULL', resultValueDisplayH2: 'VARCHAR(2) NULL',
    accountRepIdH2: 'INTEGER NULL', accountRepH2: 'VARCHAR(50) NULL', cActivityResultDetailIdH3: 'INTEGER NULL',
    activityDateH3: 'DATE NULL', resultValueH3: 'INTEGER NULL', resultValueDisplayH3: 'VARCHAR(2) NULL',
    accountRepIdH3: 'INTEGER NULL', accountRepH3: 'VARCHAR(50) NULL',
  },
  cActivityItemGroup: {
    cActivityItemGroupId: 'INTEGER PRIMARY KEY', name: 'VARCHAR(60) NULL', startDate: 'DATETIME NULL',
    endDate: 'DATETIME NULL', active: 'TINYINT NULL',
  },
  cActivityItemGroupXref: {
    cActivityItemGroupXrefId: 'INTEGER PRIMARY KEY', cActivityItemGroupId: 'INTEGER NOT NULL',
    manufacturerId: 'INTEGER NOT NULL', cItemGroupId: 'INTEGER NOT NULL', active: 'TINYINT NULL',
  },
  cActivityItemGroupActXref: {
    cActivityItemGroupActXrefId: 'INTEGER PRIMARY KEY', cActivityItemGroupId: 'INTEGER NOT NULL',
    cActivityId: 'INTEGER NOT NULL', active: 'TINYINT NULL',
  },
  cItemPromoCal: {
    cItemPromoCalId: 'INTEGER PRIMARY KEY', cItemPromoCalTypeId: 'INTEGER NOT NULL', cAccountId: 'INTEGER NOT NULL',
    cItemId: 'INTEGER NULL', code: 'VARCHAR(20) NULL', upcCode: 'VARCHAR(20) NULL', name: 'VARCHAR(60) NULL',
    startDate: 'DATETIME NULL', endDate: 'DATETIME NULL', unitCost: 'VARCHAR(20) NULL', retail: 'VARCHAR(20) NULL',
    discount: 'VARCHAR(20) NULL', netCost: 'VARCHAR(20) NULL', salePrice: 'VARCHAR(20) NULL',
    grossProfit: 'VARCHAR(20) NULL', miscDate: 'DATETIME NULL', miscQty: 'DEC(6,4) NULL', miscText: 'VARCHAR(120) NULL',
    miscText2: 'VARCHAR(120) NULL', active: 'TINYINT NULL',
  },
  tmpCalc: { cItemId: 'INTEGER', cItemSpecialGroupId: 'INTEGER', qty: 'DEC(6,4)', newQty: 'DEC(6,4)' },
  tmpNew: { cItemId: 'INTEGER', newPrice: 'DEC(6,4)' },
}
