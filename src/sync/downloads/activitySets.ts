/*
 * Describes how the office's rows for store-visit activities become rows of the local tables. Each
 * entry handed to `setsOf` names its table and maps columns to sources: a string is the key to
 * read from the row, a function works the value out of the whole row. The two history sets spread
 * the results of `visit` and `scan` three times, once for each slot, so that one downloaded row
 * fills the H1, H2 and H3 columns together. Two entries write to `cActivityAccount` and are kept
 * apart by the value of `active`. Storing the result history also clears away local ad hoc
 * results, by a query that reads the history table.
 */
import { activityType, questionType } from '../../database/activityCodes'
import { isBOJ } from '../../framework/environment'
import { always, emptyIsNull, ifAbsent, ifUnset, named, notSent, setsOf, type Source } from './setForm'

/**
 * Shared by the sets that define activities: their details, legends, groups, schedules, cycles and
 * item groups. Assignments, both histories and the racks of an activity name areas of their own,
 * and `cActivityAccountByIds` names none.
 */
const area = 'lastActivitySync'
/**
 * Shared by the five `cItemRetail` sets, whose rows refer to each other by key: an item row points
 * to a rack location row, which points to a grid, a rack and a location.
 */
const grid = 'lastActivityGridSync'

/**
 * Used by both sets that fill `cActivityAccount`. The one by ids spreads it first and then gives
 * its own `active`, which wins because the later key replaces the earlier one; the order matters
 * there. Here `aId` is the activity and `aaId` the account, while in `cActivitySchedule` it is the
 * other way round, so the mapping can't be copied from one to the other.
 */
const assignment = { cActivityAccountId: 'Id', cActivityId: 'aId', cAccountId: 'aaId', active: 'a' }

/** A result that was never given comes as -1, written in more than one way. */
const withoutMark = (key: string, ...marks: string[]): Source =>
  (row) => (marks.includes(String(row[key])) ? '' : row[key])

/**
 * 1 is the newest, 3 the oldest. Literal numbers rather than `number` let the type of `inSlot`
 * spell out the exact column names: `resultValue` in slot 2 becomes `resultValueH2`.
 * `Object.fromEntries` forgets such names, which is why the result is cast.
 */
type Slot = 1 | 2 | 3

/** The history has the same columns three times. */
const inSlot = <Name extends string, N extends Slot>(slot: N, columns: Record<Name, Source>) =>
  Object.fromEntries(Object.entries(columns).map(([name, source]) => [`${name}H${slot}`, source])) as
    Record<`${Name}H${N}`, Source>

/** What one of the last three visits found; the newest is told apart from an older one without a value. */
const visit = <N extends Slot>(slot: N) => inSlot(slot, {
  cActivityResultId: slot === 1 ? 'r1Id' : emptyIsNull(`r${slot}Id`),
  cActivityResultDetailId: emptyIsNull(`rd${slot}Id`),
  resultValue: slot === 1 ? (row) => (row.rv1 === '' ? -1 : row.rv1) : emptyIsNull(`rv${slot}`),
  miscValue: slot === 3 ? (row) => (Number(row.mv3) === -1 ? null : row.mv3) : emptyIsNull(`mv${slot}`),
  miscValue2: emptyIsNull(`mv2${slot}`),
  resultValueDisplay: slot === 1 ? withoutMark('vd1', '-1', '-1.0') : withoutMark(`vd${slot}`, '-1.0'),
})

/** One of the last three scans of a product; the newest always has its values. */
const scan = <N extends Slot>(slot: N) => {
  // The keys of the newest scan bear no number, unlike those of the newest visit, which end in 1.
  // So `resultValue` is read from `rv` in slot 1, as it comes, but from `rv2` and `rv3` through
  // `emptyIsNull` in the older slots, where there may have been no scan.
  const [suffix, value] = slot === 1 ? ['', (key: string): Source => key] : [slot, emptyIsNull]
  // The H suffix keeps the three slots from overwriting each other when they are spread into one
  // set: `rId3` ends up in `accountRepIdH3`, `rId` in `accountRepIdH1`. The detail's key doesn't
  // go through `value`, so it is taken as it comes in the older slots too.
  return inSlot(slot, {
    cActivityResultDetailId: `dId${suffix}`, activityDate: value(`dt${suffix}`), resultValue: value(`rv${suffix}`),
    resultValueDisplay: value(`vd${suffix}`), accountRepId: value(`rId${suffix}`), accountRep: value(`rn${suffix}`),
  })
}

/**
 * Ad hoc results that the office has are in the history from now on. Of several that one visit has found it may name
 * the last one only: the others stay.
 */
const sentAdHocResults = `SELECT cActivityResultId FROM cActivityResult
  WHERE cActivityTypeId = ${activityType.adHoc} AND cImpActivityResultId > 0 AND (officeResultId IS NULL
    OR officeResultId IN (SELECT cActivityResultIdH1 FROM cActivityResultDetailHistory))`

/** Store-visit activities, their history, and the racks in stores. */
export const activitySets = setsOf({
  cActivity: {
    table: 'cActivity', area, log: ['gen_msg_17'],
    columns: {
      ...named('cActivityId'), cActivityTypeId: 'tId', cActivityGroupId: 'gId', frequency: 'fq', required: 'rq',
      assignToAll: 'aa', sortId: 'sId',
    },
  },
  cActivityDetail: {
    table: 'cActivityDetail', area, log: ['gen_msg_18'],
    columns: {
      cActivityDetailId: 'Id', cActivityId: 'aId', cActivityLegendId: 'lId', cItemId: 'iId', lineNumber: 'ln',
      details: 'd', parentId: 'pId', parentResult: 'pr', cOperatorId: 'op', autoFill: ifAbsent('af', 0),
      autoFillType: 'aft', autoFillValue: 'afv', isNew: ifUnset('iNe', 0), active: 'a',
    },
  },
  cActivityDetailMisc: {
    table: 'cActivityDetailMisc', area, log: ['gen_msg_34'],
    columns: {
      cActivityDetailMiscId: 'Id', cActivityDetailId: 'aId', intVal: emptyIsNull('iv'), intVal2: emptyIsNull('iv2'),
      decVal: emptyIsNull('mv'), decVal2: emptyIsNull('mv2'), dateVal: emptyIsNull('dv'), dateVal2: emptyIsNull('dv2'),
      varVal: emptyIsNull('vv'), varVal2: emptyIsNull('vv2'), active: 'a',
    },
  },
  cActivityLegend: {
    table: 'cActivityLegend', area, log: ['gen_msg_19'],
    columns: {
      ...named('cActivityLegendId'), cActivityLegendTypeId: (row) => (row.tId === '' ? questionType.number : row.tId),
      minValue: 'mv', maxValue: 'xv',
    },
  },
  cActivityLegendXref: {
    table: 'cActivityLegendXref', area, log: ['gen_msg_40'],
    columns: { ...named('cActivityLegendXrefId'), cActivityLegendId: 'lId', SyncFlag: always(0) },
  },
  cActivityGroup: { table: 'cActivityGroup', area, log: ['gen_msg_37'], columns: named('cActivityGroupId') },
  cActivitySchedule: {
    table: 'cActivitySchedule', area, log: ['gen_msg_37'],
    columns: {
      cActivityScheduleId: 'Id', cActivityScheduleStatusId: 'sId', cActivityId: 'aaId', cAccountId: 'aId', comment: 'c',
      startDate: emptyIsNull('std'), endDate: emptyIsNull('end'), active: 'a',
    },
  },
  cActivityCycle: {
    table: 'cActivityCycle', area, log: ['gen_msg_20'],
    columns: { ...named('cActivityCycleId'), manufacturerId: 'mId', dateFrom: 'df', dateTo: 'dt' },
  },
  cActivityCycleXref: {
    table: 'cActivityCycleXref', area, log: ['gen_msg_21'],
    columns: { cActivityCycleXrefId: 'Id', cActivityId: 'aId', cActivityCycleId: 'cId', active: 'a' },
  },
  cActivityItemGroup: {
    table: 'cActivityItemGroup', area, log: ['gen_msg_17'],
    columns: { ...named('cActivityItemGroupId'), startDate: 'std', endDate: 'end' },
  },
  cActivityItemGroupXref: {
    table: 'cActivityItemGroupXref', area, log: ['gen_msg_17'],
    columns: {
      cActivityItemGroupXrefId: 'Id', cActivityItemGroupId: 'agId', manufacturerId: 'mId', cItemGroupId: 'gId',
      active: 'a',
    },
  },
  cActivityItemGroupActXref: {
    table: 'cActivityItemGroupActXref', area, log: ['gen_msg_17'],
    columns: { cActivityItemGroupActXrefId: 'Id', cActivityItemGroupId: 'aiId', cActivityId: 'aId', active: 'a' },
  },
  cActivityAccount: {
    table: 'cActivityAccount', area: 'lastActivityAccountSync', log: ['gen_msg_22'], columns: assignment,
  },
  // For auditors these let an activity's history be shown without assigning the activity. What is assigned stays so.
  cActivityAccountByIds: {
    table: 'cActivityAccount', log: ['gen_msg_22'], keeps: 'active = 1', replacedByAccount: 'active = -1',
    columns: { ...assignment, active: (row) => (isBOJ ? (Number(row.a) === 1 ? -1 : 0) : row.a) },
  },
  cActivityResultDetailHistory: {
    table: 'cActivityResultDetailHistory', area: 'lastActivityHistorySync', log: ['gen_msg_41'],
    replacedOnRefresh: true, replacedByAccount: 'true',
    columns: {
      cActivityResultDetailHistoryId: 'Id', cAccountId: 'aId', cActivityId: 'iId', cActivityDetailId: 'dId',
      ...visit(1), ...visit(2), ...visit(3),
    },
    // The details have to go first. Both statements run the same query anew, and it finds its
    // results in `cActivityResult`: with those deleted already, it would find none and their
    // details would be left behind. Deleting details changes nothing that the query reads. A sent
    // result with `officeResultId` 70 goes once some history row has 70 in `cActivityResultIdH1`,
    // and stays until then; one without an `officeResultId` goes at once. Where
    // `cImpActivityResultId` is null or 0, the result is left alone.
    after: (script) => script.addStatements([
      `DELETE FROM cActivityResultDetail WHERE cActivityResultId IN (${sentAdHocResults})`,
      `DELETE FROM cActivityResult WHERE cActivityResultId IN (${sentAdHocResults})`,
    ]),
  },
  cActivityResultScanHistory: {
    table: 'cActivityResultScanHistory', area: 'lastActivityScanHistorySync', log: ['gen_msg_41'],
    replacedOnRefresh: true, replacedByAccount: 'true',
    columns: {
      cActivityResultScanHistoryId: 'Id', cAccountId: 'aId', cItemId: 'iId', accountActive: notSent,
      itemActive: notSent, ...scan(1), ...scan(2), ...scan(3),
    },
  },
  cItemRetailAuthGrid: {
    table: 'cItemRetailAuthGrid', area: grid, log: ['gen_msg_24'],
    columns: { ...named('cItemRetailAuthGridId'), cAccountId: 'aId' },
  },
  cItemRetailRack: { table: 'cItemRetailRack', area: grid, log: ['gen_msg_24'], columns: named('cItemRetailRackId') },
  cItemRetailLocation: {
    table: 'cItemRetailLocation', area: grid, log: ['gen_msg_24'], columns: named('cItemRetailLocationId'),
  },
  cItemRetailRackLocationXref: {
    table: 'cItemRetailRackLocationXref', area: grid, log: ['gen_msg_25'],
    columns: {
      cItemRetailRackLocationXrefId: 'Id', cItemRetailAuthGridId: 'gId', cItemRetailRackId: 'rId',
      cItemRetailLocationId: 'lId', active: 'a',
    },
  },
  cItemRetailRackLocationItemXref: {
    table: 'cItemRetailRackLocationItemXref', area: grid, log: ['gen_msg_26'],
    columns: {
      cItemRetailRackLocationItemXrefId: 'Id', cItemRetailRackLocationXrefId: 'lxId', cItemId: 'iId', chainCode: 'cc',
      deptCode: 'dc', price: ifUnset('pr', 0), row: 'ro', col: 'co', isNew: ifUnset('iNe', 0), active: 'a',
    },
  },
  cActivityRackXref: {
    table: 'cActivityRackXref', area: 'lastActivityRackSync', log: ['gen_msg_32'],
    columns: {
      cActivityRackXrefId: 'Id', cActivityId: 'acId', cItemRetailRackLocationXrefId: 'rId', cAccountId: 'aId',
      name: 'n', quantity: (row) => (Number(row.qty) === -1 ? null : row.qty), active: 'a', SyncFlag: always(0),
    },
  },
})
