import { named, setsOf, zeroOrOne } from './setForm'

/** What the whole company shares: lists to choose from, taxes, and fields of its own. */
export const companySets = setsOf({
  cOrderCallGroupStatus: {
    table: 'cOrderCallGroupStatus', area: 'lastRefTableSync', log: ['gen_msg_140'],
    columns: named('cOrderCallGroupStatusId'),
  },
  cItemStatus: {
    table: 'cItemStatus', area: 'lastRefTableSync', log: ['gen_msg_11'],
    columns: { cItemStatusId: 'Id', code: 'c', name: 'n', parentId: 'pId' },
  },
  cPaymentType: {
    table: 'cPaymentType', area: 'lastRefTableSync', log: ['gen_msg_92'], columns: named('cPaymentTypeId'),
  },
  cStatus: {
    table: 'cStatus', area: 'lastRefTableSync', log: ['gen_msg_139'], columns: { cStatusId: 'Id', name: 'n' },
  },
  cItemRetailStatus: {
    table: 'cItemRetailStatus',
    area: 'lastRefTableSync',
    log: ['gen_msg_23'],
    columns: { cItemRetailStatusId: 'Id', code: 'c', shortDescription: 'n', defaultValue: 'd', active: 'a' },
  },
  cItemRating: { table: 'cItemRating', area: 'lastRefTableSync', log: ['gen_msg_38'], columns: named('cItemRatingId') },
  cFileType: {
    table: 'cFileType', area: 'lastRefTableSync', log: ['gen_msg_27'],
    columns: { ...named('cFileTypeId'), parentId: 'pId' },
  },
  cEmployeeTimeType: {
    table: 'cEmployeeTimeType', area: 'lastRefTableSync', log: ['gen_msg_42'],
    columns: { ...named('cEmployeeTimeTypeId'), cEmployeeTimeTypeGroupId: 'gId' },
  },
  cWarehouse: {
    table: 'cWarehouse', area: 'lastRefTableSync', log: ['gen_msg_39'],
    columns: { ...named('cWarehouseId'), Code: 'c' },
  },
  cOperator: {
    table: 'cOperator', area: 'lastRefTableSync', log: ['gen_msg_143'], columns: { ...named('cOperatorId'), code: 'c' },
  },
  cTaxRate: {
    table: 'cTaxRate', area: 'lastTaxRateSync', log: ['gen_msg_46'],
    columns: { cTaxRateId: 'Id', taxRate: 'tr1', taxRate2: 'tr2', active: 'a' },
  },
  cTaxRate1: {
    table: 'cTaxRateAccountXref',
    area: 'lastTaxRateSync',
    log: ['gen_msg_46'],
    columns: { cTaxRateAccountXrefId: 'Id', cTaxRateId: 'tId', cAccountId: 'aId', active: 'a' },
  },
  cImageMap: {
    table: 'cImageMap',
    area: 'lastImageMapSync',
    log: ['gen_msg_138'],
    columns: {
      cImageMapId: 'Id', cImageMapTypeId: 'tId', name: 'n', description: 'd', data: 'dt', active: zeroOrOne('a'),
    },
  },
  // The fields whose values come from a list travel under the plain name.
  cCustomField: {
    table: 'cCustomFieldOption',
    area: 'lastCustomFieldSync',
    log: ['gen_msg_133'],
    columns: { ...named('cCustomFieldOptionId'), cTableId: 'tId', sortId: 'sId' },
  },
  cCustomField1: {
    table: 'cCustomFieldOptionValue',
    area: 'lastCustomFieldSync',
    log: ['gen_msg_133'],
    columns: { cCustomFieldOptionValueId: 'Id', cCustomFieldOptionId: 'oId', value: 'v', active: 'a' },
  },
  cCustomField2: {
    table: 'cCustomFieldOptionValueXref',
    area: 'lastCustomFieldSync',
    log: ['gen_msg_133'],
    columns: { cCustomFieldOptionValueXrefId: 'Id', cCustomFieldOptionValueId: 'vId', pkId: 'pId', active: 'a' },
  },
  cCustomField3: {
    table: 'cCustomField', area: 'lastCustomFieldSync', log: ['gen_msg_133'],
    columns: { ...named('cCustomFieldId'), cTableId: 'tId', sortId: 'sId' },
  },
  cCustomField4: {
    table: 'cCustomFieldValue',
    area: 'lastCustomFieldSync',
    log: ['gen_msg_133'],
    columns: { cCustomFieldValueId: 'Id', cCustomFieldId: 'cId', pkId: 'pId', value: 'v' },
  },
})
