/** The pictures that stand in for those that a brand has not published. */
export const defaultImages = {
  brandBackground: 'assets/imgs/default-images/Brand_Background_Picture.jpg',
  brandCollection: 'assets/imgs/default-images/Brand_Collection_Picture_V1.png',
  certificateBackground: 'assets/imgs/default-images/Certificate_Background_Picture.jpg',
  itemBackground: 'assets/imgs/default-images/Item_Background_Picture_V1.png',
  logoBlack: 'assets/imgs/default-images/Brand_Logo_Header_Black_V1.png',
  logoSquare: 'assets/imgs/default-images/Brand_Logo_Square_V1.png',
  logoWhite: 'assets/imgs/default-images/Brand_Logo_Header_White_V1.png',
  tileBackground: 'assets/imgs/default-images/Brand_Item_Background_V1.png',
} as const;
