/** The picture of a passed or a failed check. */
export const markOf = (passed: boolean | undefined): string =>
  passed === true ? 'assets/imgs/img_product_cert.svg' : 'assets/imgs/img_product_not_cert.svg';
