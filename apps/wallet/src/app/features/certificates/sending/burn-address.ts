/** Nobody has the key of this address: a transfer to it destroys a certificate. */
export const burnAddress = '0x000000000000000000000000000000000000dEaD';
