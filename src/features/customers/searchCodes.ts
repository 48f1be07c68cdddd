/** What a customer search looks at. The codes are stored in settings and passed between screens. */
export const searchBy = {
  all: '0',
  accountId: '1',
  name: '2',
  address: '3',
  city: '4',
  refNumber: '5',
  phone: '6',
  zipCode: '7',
  route: '8',
  parent: '9',
  nearPoint: '10',
  state: '47',
} as const

export type SearchBy = (typeof searchBy)[keyof typeof searchBy]

export const customerFilter = { off: 0, pending: 1, visited: 2, secondary: 3, zeroSales: 4, custom: 5 } as const
export type CustomerFilter = (typeof customerFilter)[keyof typeof customerFilter]


