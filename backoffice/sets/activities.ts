import type { ResultSet } from '../resultSets'

/** Store visits: what is asked, where, and what was found; and the racks in stores. */
export const activitySets: Record<string, ResultSet> = {
  cActivity: {
    table: 'cActivity',
    columns: {
      Id: 'cActivityId', n: 'name', a: 'active', tId: 'cActivityTypeId', gId: 'cActivityGroupId', fq: 'frequency',
      rq: 'required', aa: 'assignToAll', sId: 'sortId',
    },
  },
  cActivityDetail: {
    table: 'cActivityDetail',
    columns: {
      Id: 'cActivityDetailId', aId: 'cActivityId', lId: 'cActivityLegendId', iId: 'cItemId', ln: 'lineNumber',
      d: 'details', pId: 'parentId', pr: 'parentResult', op: 'cOperatorId', af: 'autoFill', aft: 'autoFillType',
      afv: 'autoFillValue', iNe: 'isNew', a: 'active',
    },
  },
  cActivityDetailMisc: {
    table: 'cActivityDetailMisc',
    columns: {
      Id: 'cActivityDetailMiscId', aId: 'cActivityDetailId', iv: 'intVal', iv2: 'intVal2', mv: 'decVal', mv2: 'decVal2',
      dv: 'dateVal', dv2: 'dateVal2', vv: 'varVal', vv2: 'varVal2', a: 'active',
    },
  },
  cActivityGroup: { table: 'cActivityGroup', columns: { Id: 'cActivityGroupId', n: 'name', a: 'active' } },
  cActivityLegend: {
    table: 'cActivityLegend',
    columns: {
      Id: 'cActivityLegendId', n: 'name', a: 'active', tId: 'cActivityLegendTypeId', mv: 'minValue', xv: 'maxValue',
    },
  },
  cActivityLegendXref: {
    table: 'cActivityLegendXref',
    columns: { Id: 'cActivityLegendXrefId', n: 'name', a: 'active', lId: 'cActivityLegendId' },
  },
  cActivitySchedule: {
    table: 'cActivitySchedule', account: 'cAccountId',
    columns: {
      Id: 'cActivityScheduleId', sId: 'cActivityScheduleStatusId', aaId: 'cActivityId', aId: 'cAccountId', c: 'comment',
      std: 'startDate', end: 'endDate', a: 'active',
    },
  },
  cActivityCycle: {
    table: 'cActivityCycle',
    columns: {
      Id: 'cActivityCycleId', n: 'name', a: 'active', mId: 'manufacturerId', df: 'dateFrom', dt: 'dateTo',
    },
  },
  cActivityCycleXref: {
    table: 'cActivityCycleXref',
    columns: {
      Id: 'cActivityCycleXrefId', aId: 'cActivityId', cId: 'cActivityCycleId', a: 'active',
    },
  },
  cActivityItemGroup: {
    table: 'cActivityItemGroup',
    columns: {
      Id: 'cActivityItemGroupId', n: 'name', a: 'active', std: 'startDate', end: 'endDate',
    },
  },
  cActivityItemGroupXref: {
    table: 'cActivityItemGroupXref',
    columns: {
      Id: 'cActivityItemGroupXrefId', agId: 'cActivityItemGroupId', mId: 'manufacturerId', gId: 'cItemGroupId',
      a: 'active',
    },
  },
  cActivityItemGroupActXref: {
    table: 'cActivityItemGroupActXref',
    columns: {
      Id: 'cActivityItemGroupActXrefId', aiId: 'cActivityItemGroupId', aId: 'cActivityId', a: 'active',
    },
  },
  cActivityAccount: {
    table: 'cActivityAccount', account: 'cAccountId',
    columns: {
      Id: 'cActivityAccountId', aId: 'cActivityId', aaId: 'cAccountId', a: 'active',
    },
  },
  cActivityResultDetailHistory: {
    table: 'cActivityResultDetailHistory', account: 'cAccountId',
    columns: {
      Id: 'cActivityResultDetailHistoryId', aId: 'cAccountId', iId: 'cActivityId', dId: 'cActivityDetailId',
      r1Id: 'cActivityResultIdH1', rd1Id: 'cActivityResultDetailIdH1', rv1: 'resultValueH1', mv1: 'miscValueH1',
      mv21: 'miscValue2H1', vd1: 'resultValueDisplayH1', r2Id: 'cActivityResultIdH2',
      rd2Id: 'cActivityResultDetailIdH2', rv2: 'resultValueH2', mv2: 'miscValueH2', mv22: 'miscValue2H2',
      vd2: 'resultValueDisplayH2', r3Id: 'cActivityResultIdH3', rd3Id: 'cActivityResultDetailIdH3',
      rv3: 'resultValueH3', mv3: 'miscValueH3', mv23: 'miscValue2H3', vd3: 'resultValueDisplayH3',
    },
  },
  cActivityResultScanHistory: {
    table: 'cActivityResultScanHistory', account: 'cAccountId',
    columns: {
      Id: 'cActivityResultScanHistoryId', aId: 'cAccountId', iId: 'cItemId', dId: 'cActivityResultDetailIdH1',
      dt: 'activityDateH1', rv: 'resultValueH1', vd: 'resultValueDisplayH1', rId: 'accountRepIdH1', rn: 'accountRepH1',
      dId2: 'cActivityResultDetailIdH2', dt2: 'activityDateH2', rv2: 'resultValueH2', vd2: 'resultValueDisplayH2',
      rId2: 'accountRepIdH2', rn2: 'accountRepH2', dId3: 'cActivityResultDetailIdH3', dt3: 'activityDateH3',
      rv3: 'resultValueH3', vd3: 'resultValueDisplayH3', rId3: 'accountRepIdH3', rn3: 'accountRepH3',
    },
  },
  cItemRetailAuthGrid: {
    table: 'cItemRetailAuthGrid', account: 'cAccountId',
    columns: { Id: 'cItemRetailAuthGridId', n: 'name', a: 'active', aId: 'cAccountId' },
  },
  cItemRetailRack: { table: 'cItemRetailRack', columns: { Id: 'cItemRetailRackId', n: 'name', a: 'active' } },
  cItemRetailLocation: {
    table: 'cItemRetailLocation', columns: { Id: 'cItemRetailLocationId', n: 'name', a: 'active' },
  },
  cItemRetailRackLocationXref: {
    table: 'cItemRetailRackLocationXref',
    columns: {
      Id: 'cItemRetailRackLocationXrefId', gId: 'cItemRetailAuthGridId', rId: 'cItemRetailRackId',
      lId: 'cItemRetailLocationId', a: 'active',
    },
  },
  cItemRetailRackLocationItemXref: {
    table: 'cItemRetailRackLocationItemXref',
    columns: {
      Id: 'cItemRetailRackLocationItemXrefId', lxId: 'cItemRetailRackLocationXrefId', iId: 'cItemId', cc: 'chainCode',
      dc: 'deptCode', pr: 'price', ro: 'row', co: 'col', iNe: 'isNew', a: 'active',
    },
  },
  cActivityRackXref: {
    table: 'cActivityRackXref', account: 'cAccountId',
    columns: {
      Id: 'cActivityRackXrefId', acId: 'cActivityId', rId: 'cItemRetailRackLocationXrefId', aId: 'cAccountId',
      n: 'name', qty: 'quantity', a: 'active',
    },
  },
}
