/** What an issuer pays the protocol's actions with. */
export const creditTypeEnum = {
  certificate: 'certificate',
  message: 'message',
  event: 'event',
  update: 'update',
} as const;
export type CreditType = (typeof creditTypeEnum)[keyof typeof creditTypeEnum];

/** The contracts know credit types by number. */
export const creditNameToType = {
  certificate: 0,
  message: 1,
  event: 2,
  update: 3,
  0: 'certificate',
  1: 'message',
  2: 'event',
  3: 'update',
} as const;
