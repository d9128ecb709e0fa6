import { disc, line, logo, phosphor, phosphorFill, place, polygon, type Drawing, type Point } from './drawing.ts';

/**
 * A drawing alone takes the colour of the text around it; layers bring their own and lie over each other.
 *
 * Pages show such a glyph by one child element for each layer (`path1`, `path2` and so on), so the number of its layers
 * must not change. A layer that it does not need has an empty drawing.
 */
export type Glyph = Drawing | Layer[];

export interface Layer {
  drawing: Drawing;
  color: string;
  opacity?: number;
}

/** Layers of one colour, one for each drawing. */
const paint = (color: string, ...drawings: Drawing[]): Layer[] => drawings.map((drawing) => ({ drawing, color }));

const unused = (count: number): Drawing[] => Array<Drawing>(count).fill('');

const ink = '#0e0f11';
const white = '#ffffff';
const black = '#000000';
const blue = '#007aff';
const red = '#ff2c55';

// Marks that the sets lack. Brands have a ring around their initial, wallets a square.
const ring = phosphor('circle');
const frame = phosphor('square');
const tile = phosphorFill('square');
const letterM = line([88, 172], [88, 84], [128, 140], [168, 84], [168, 172]);
const letterN = line([100, 168], [100, 88], [156, 168], [156, 88]);
const letterP = phosphor('letter-circle-p', [2, 3]);
const letterR = letterP + line([136, 144], [156, 168]);
const letterT = line([92, 88], [164, 88]) + line([128, 88], [128, 168]);
const letterZ = line([96, 88], [160, 88], [96, 168], [160, 168]);

const certificateMark = (color: string): Layer[] => [
  ...paint(color, phosphorFill('seal-check', [0])),
  ...paint(white, letterZ, ''),
];

const bankCard = phosphorFill('credit-card', [0]);
const onBankCard = (drawing: Drawing): Drawing => place(drawing, 0.75, 32, 32);

const walletWithoutClasp = phosphor('wallet', [0, 1]);

/** One side of the Ethereum logo, which is a gem: some catch more light than others. */
const side = (opacity: number, ...corners: Point[]): Layer => ({
  drawing: polygon(...corners),
  color: '#010101',
  opacity,
});

/** Every glyph of the font by its name, which is also its class: `icon-<name>`. */
export const glyphs: Record<string, Glyph> = {
  activity: phosphor('pulse'),
  'apple-pay': logo('applepay'),
  'apple-pay-fill': [
    ...paint(ink, logo('applepay', [0])),
    ...paint(white, logo('applepay', [1])),
    ...paint(ink, ...[[2], [5], [3, 4], [6, 8], [7]].map((letter) => logo('applepay', letter))),
  ],
  ar: phosphor('cube-focus'),
  backup: phosphor('cloud-arrow-up'),
  'bad-smiley': phosphor('smiley-sad'),
  bank: phosphor('bank'),
  bell: phosphor('bell'),
  bolt: phosphor('lightning'),
  'bolt-off': phosphor('lightning-slash'),
  'burger-menu': phosphor('list'),
  calendar: phosphor('calendar-dots'),
  cancel: phosphor('x'),
  'caret-down': phosphorFill('caret-down'),
  'certificate-zerlin': certificateMark(blue),
  'certificate-zerlin-red': certificateMark(red),
  chat: phosphor('chat-circle-dots'),
  'chat-actif': [
    ...paint(ink, phosphorFill('chat-circle'), ''),
    ...paint(white, phosphorFill('chat-circle-dots', [1, 2, 3])),
  ],
  check: phosphor('check'),
  'chevron-down': phosphor('caret-down'),
  'chevron-left': phosphor('caret-left'),
  'chevron-right': phosphor('caret-right'),
  'chevron-up': phosphor('caret-up'),
  congratulation: phosphor('confetti'),
  connect: phosphor('plug'),
  'connect-wallet': walletWithoutClasp + line([104, 136], [152, 136]) + line([128, 112], [128, 160]),
  connected: phosphor('plugs-connected'),
  'connected-wallet': walletWithoutClasp + line([104, 136], [122, 154], [156, 120]),
  contactless: phosphor('contactless-payment'),
  copy: phosphor('copy'),
  disconnected: phosphor('plugs'),
  discord: phosphor('discord-logo'),
  dots: phosphor('dots-three'),
  download: phosphor('download-simple'),
  drag: phosphor('dots-six-vertical'),
  edit: phosphor('pencil-simple'),
  error: phosphor('x-circle'),
  ethereum: [
    side(0.6, [128, 101], [64.6, 129.9], [128, 167.7], [191.4, 129.9]),
    side(0.45, [128, 24], [64.6, 129.9], [128, 101]),
    side(0.8, [128, 24], [191.4, 129.9], [128, 101]),
    side(0.45, [128, 179.7], [63.7, 142], [128, 232]),
    side(0.8, [128, 179.7], [192.3, 142], [128, 232]),
  ],
  etherscan: phosphor('list-magnifying-glass'),
  exchange: phosphor('arrows-left-right'),
  extend: phosphor('arrows-out-simple'),
  facebook: phosphor('facebook-logo'),
  file: phosphor('file'),
  gear: phosphor('gear'),
  gift: phosphor('gift'),
  heart: phosphor('heart'),
  history: phosphor('clock-counter-clockwise'),
  home: phosphor('house'),
  image: phosphor('image'),
  information: phosphor('info'),
  instagram: phosphor('instagram-logo'),
  key: phosphor('key'),
  library: phosphor('books'),
  link: phosphor('link'),
  linkedin: phosphor('linkedin-logo'),
  loading: phosphor('circle-notch'),
  lock: phosphor('lock'),
  'lost-stolen-smiley': phosphor('smiley-x-eyes'),
  mail: [...paint(ink, phosphor('envelope-simple')), ...paint(black, ...unused(2))],
  marvolt: [
    ...paint(white, disc(128, 128, 104)),
    ...paint(black, ring),
    ...paint(white, ''),
    ...paint(black, letterM),
    ...paint('#d30c14', disc(128, 196, 10)),
    ...paint(black, ...unused(2)),
  ],
  'master-component': phosphor('diamonds-four'),
  mastercard: [
    ...paint('#f99e1b', logo('mastercard', [1])),
    ...paint('#e72324', logo('mastercard', [0])),
    ...paint('#f26522', logo('mastercard', [2])),
  ],
  'mastercard-fill': [
    ...paint(ink, bankCard),
    ...paint('#f99e1b', onBankCard(logo('mastercard', [1]))),
    ...paint('#e72324', onBankCard(logo('mastercard', [0]))),
    ...paint('#f26522', onBankCard(logo('mastercard', [2]))),
  ],
  medium: phosphor('medium-logo'),
  metamask: [
    ...paint('#e2761b', tile, ''),
    ...paint('#e4761b', ...unused(14)),
    ...paint('#d7c1b3', ...unused(4)),
    ...paint('#233447', ...unused(4)),
    ...paint('#cd6116', ...unused(8)),
    ...paint('#e4751f', ...unused(8)),
    ...paint('#f6851b', ...unused(4)),
    ...paint('#c0ad9e', ...unused(2)),
    ...paint('#161616', letterM, ''),
    ...paint('#763d16', ...unused(4)),
    ...paint('#f6851b', ...unused(6)),
  ],
  minimize: phosphor('arrows-in-simple'),
  moins: phosphor('minus'),
  network: [...paint(ink, phosphor('globe-simple'), ''), ...paint(black, ''), ...paint(ink, '')],
  next: phosphor('arrow-right'),
  nft: phosphor('certificate'),
  'nft-actif': phosphorFill('certificate'),
  'nft-creation': phosphor('stamp'),
  'nft-settings': phosphor('sliders-horizontal'),
  norelle: ring + letterN,
  'not-owner': phosphor('user-minus'),
  notif: paint(red, disc(128, 128, 56)),
  'notif-number': [...paint(red, phosphorFill('circle'), ''), ...paint(white, phosphorFill('number-circle-one', [1]))],
  owner: phosphor('user-check'),
  phantom: [...paint(black, tile), ...paint(white, letterP)],
  phone: phosphor('phone'),
  photo: phosphor('camera'),
  'pin-code': phosphor('numpad'),
  planet: phosphor('planet'),
  play: phosphor('play'),
  plus: phosphor('plus'),
  polygon: paint('#7b3fe4', logo('polygon')),
  previous: phosphor('arrow-left'),
  'privacy-policy': phosphor('shield-check'),
  'proof-detail': phosphor('seal-check'),
  properties: [...paint(ink, phosphor('list-bullets')), ...paint(black, ''), ...paint(ink, '')],
  property: phosphor('tag'),
  qrcode: phosphor('qr-code'),
  rainbow: frame + letterR,
  scan: phosphor('scan'),
  scarce: phosphor('diamond'),
  search: phosphor('magnifying-glass'),
  services: phosphor('call-bell'),
  settings: phosphor('gear-six'),
  'settings-actif': phosphorFill('gear-six'),
  share: phosphor('share-network'),
  shop: phosphor('storefront'),
  smiley: phosphor('smiley'),
  'sort-by': phosphor('sort-ascending'),
  speaker: phosphor('speaker-high'),
  'speaker-off': phosphor('speaker-slash'),
  stop: phosphor('stop'),
  storage: phosphor('database'),
  telegram: phosphor('telegram-logo'),
  transaction: phosphor('receipt'),
  transfer: phosphor('paper-plane-tilt'),
  'transfer-ownership': phosphor('user-switch'),
  transparency: phosphor('eye'),
  trash: phosphor('trash'),
  'trust-wallet': paint('#3375bb', frame + letterT),
  twitter: phosphor('twitter-logo'),
  unread: [...paint(ink, phosphor('chat-circle-dots')), ...paint(red, phosphorFill('notification', [1]), '')],
  upload: phosphor('upload-simple'),
  user: phosphor('user'),
  variant: phosphor('swatches'),
  verified: [...paint(blue, phosphorFill('seal-check', [0])), ...paint(white, phosphorFill('seal-check', [1]))],
  visa: logo('visa'),
  'visa-fill': [
    ...paint('#1a1f71', bankCard),
    ...paint(white, ...[[0], [4], [1], [2, 3]].map((letter) => onBankCard(logo('visa', letter))), ''),
  ],
  wallet: phosphor('wallet'),
  walletconnect: paint('#3b99fc', logo('walletconnect')),
  warning: [...paint(ink, phosphorFill('warning', [0])), ...paint(white, phosphorFill('warning', [1, 2]))],
  'warning-light': phosphor('warning'),
  youtube: phosphor('youtube-logo'),
  zengo: frame + letterZ,
  'zerlin-short': ring + letterZ,
};
