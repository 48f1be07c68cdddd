/** The company's short lists, each row in the order of its table's columns. */
export const referenceRows: Record<string, (string | number)[][]> = {
  cCustomerGroup: [
    [1, 'Retail', 1],
    [2, 'Gastronomy', 1],
    [3, 'Chains', 1],
  ],
  cOrderCallGroupStatus: [
    [1, 'Order taken', 1],
    [2, 'No order needed', 1],
    [3, 'Owner absent', 1],
    [4, 'Closed', 1],
    [5, 'Call back later', 1],
  ],
  cItemStatus: [
    [1, 'S', 'Sale', 0],
    [4, 'D', 'Damaged', 1],
    [5, 'E', 'Expired', 1],
    [6, 'W', 'Wrong delivery', 1],
    [7, 'R', 'Return, can be sold', 1],
    [9, 'X', 'Exchange', 1],
  ],
  cPaymentType: [
    [1, 'Cash', 1],
    [2, 'Cheque', 1],
    [3, 'Card', 1],
    [4, 'Bank transfer', 1],
  ],
  cStatus: [
    [1, 'Active'],
    [2, 'New'],
    [3, 'Seasonal'],
    [4, 'On hold'],
  ],
  cItemRetailStatus: [
    [1, 'OS', 'Out of stock', 0, 1],
    [2, 'IS', 'In stock', 0, 1],
    [3, 'VO', 'Void', 1, 1],
    [11, 'NA', 'Not authorised', 0, 1],
  ],
  cItemRating: [
    [1, 'A', 1],
    [2, 'B', 1],
    [3, 'C', 1],
  ],
  cFileType: [
    // What devices send has folders of its own.
    [1, 'Contracts', 0, 1],
    [3, 'Photos', 0, 1],
    [2, 'Product sheets', 0, 1],
    [4, 'Product pictures', 0, 1],
    [5, 'Displays', 2, 1],
    [6, 'Price lists', 0, 1],
    [7, 'Forms', 0, 1],
  ],
  cEmployeeTimeType: [
    [1, 1, 'Clock', 1],
    [2, 1, 'Shelf work', 1],
    [3, 1, 'Display set-up', 1],
    [4, 1, 'Driving', 1],
    [5, 1, 'Break', 1],
    [6, 2, 'Filling shelves', 1],
    [7, 2, 'Building a display', 1],
    [8, 2, 'Talking with the manager', 1],
    [9, 3, 'Training', 1],
    [10, 3, 'Visit to the doctor', 1],
    [12, 3, 'Office work', 1],
  ],
  cWarehouse: [
    [1, 'MAIN', 'Main warehouse', 1],
    [2, 'FREE', 'FREE-Main warehouse', 1],
    [3, 'VAN1', 'Van 1', 1],
    [4, 'FREE1', 'FREE-Van 1', 1],
  ],
  cTaxRate: [
    [1, 2.6, 0, 1],
    [2, 8.1, 0, 1],
  ],
  cCustomField: [
    [1, 1, 'Opening Hours', 1, 1],
    [2, 1, 'Delivery Note', 2, 1],
  ],
  cCustomFieldOption: [
    [1, 1, 'Delivery Day', 1, 1],
    [2, 1, 'Shop Size', 2, 1],
  ],
  cCustomFieldOptionValue: [
    [1, 1, 'Monday', 1],
    [2, 1, 'Tuesday', 1],
    [3, 1, 'Wednesday', 1],
    [4, 1, 'Thursday', 1],
    [5, 1, 'Friday', 1],
    [6, 2, 'Small', 1],
    [7, 2, 'Medium', 1],
    [8, 2, 'Large', 1],
  ],
  cRoute: [
    [1, 'Monday', 1, 1],
    [2, 'Tuesday', 2, 1],
    [3, 'Wednesday', 3, 1],
    [4, 'Thursday', 4, 1],
    [5, 'Friday', 5, 1],
  ],
}

/**
 * Values for the free-text fields in cCustomField: makeLinks stores an entry from here under field
 * 1 and one of the delivery notes under field 2, for about 60 and 25 percent of the customers. The
 * ids are written out there, so renumbering the fields means changing both places. Entries are
 * drawn by the length of the list, so a longer list changes which text a customer gets but not how
 * many numbers are drawn. Neither list may be empty, or the draw would find nothing.
 */
export const openingHours = ['Mon–Fri 7–18', 'Mon–Sat 6–19', 'Tue–Sun 9–23', 'Mon–Fri 6–14']
export const deliveryNotes = [
  'Ring at the back door', 'Before 9 only', 'Goods lift on the left', 'Call on arrival', 'Ramp in the yard',
]

/**
 * These stand apart from referenceRows, so the tables that fillCompany spreads from there do not
 * include them. They name their columns, unlike the lists above, which addRows stores by position
 * and which must therefore match the table's column order exactly. Id, code and bar code carry the
 * same number, so a new truck should continue all three.
 */
export const trucks = [
  { cTruckId: 1, name: 'Truck 1 Zürich', code: 'T1', barCode: 'TRUCK001' },
  { cTruckId: 2, name: 'Truck 2 Winterthur', code: 'T2', barCode: 'TRUCK002' },
  { cTruckId: 3, name: 'Truck 3 Lucerne', code: 'T3', barCode: 'TRUCK003' },
]
