/** The mark of a product that is genuine, or is not. One that could not be checked has none. */
export const markOf = (isGenuine: boolean): string =>
  isGenuine ? 'assets/imgs/img_product_cert.svg' : 'assets/imgs/img_product_not_cert.svg';
