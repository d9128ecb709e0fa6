/** The picture of a passed or a failed check. A check that could not be made has none. */
export const markOf = (passed: boolean): string =>
  passed ? 'assets/imgs/img_product_cert.svg' : 'assets/imgs/img_product_not_cert.svg';
