import { globSync, readFileSync } from 'node:fs';
import { describe, expect, it } from 'vitest';
import { faultsOfTranslation, readTexts, unknownKeys } from './texts.ts';

const english = readTexts(
  JSON.stringify({
    Scan: { on: 'ON', twice: '{{name}}, again {{name}}', help: 'Scan<br>it<br>or <b>write</b>' },
    History: { repair: 'Repair by', slide1: { title: 'One' } },
    transparency: 'Transparency',
  }),
);

describe('keys in the code', () => {
  it.each([
    `<h1>{{ 'Scan.on' | translate }}</h1>`,
    `<app-row label="History.repair" [title]="'transparency' | translate" />`,
    'const title = `History.${event.type}`;',
    'const title = `History.slide${number}.title`;',
    `const title = 'History.' + type;`,
    `http.get('a.b'); log('Scan. Or not'); throw new Error('Failed.');`,
  ])('takes %s', (source) => {
    expect(unknownKeys(source, english)).toEqual([]);
  });

  it.each([
    [`{{ (lit ? 'Scan.on' : 'Scan.of') | translate }}`, 'Scan.of'],
    [`{{ 'Scna.on' | translate }}`, 'Scna.on'],
    [`this.translate.instant('transparent')`, 'transparent'],
    [`toaster.show({ message: 'Scann.on' })`, 'Scann.on'],
    [`throw new Error('Scann.on')`, 'Scann.on'],
    [`const route = { title: 'Scan.title' };`, 'Scan.title'],
    [`<app-row label="History.slide1" />`, 'History.slide1'], // names a group, not a text
    ['`History.slide${number}.text`', 'History.slide${number}.text'],
  ])('finds the unknown key in %s', (source, key) => {
    expect(unknownKeys(source, english)).toEqual([key]);
  });
});

it.each([
  [{ Scan: { on: 'AN', twice: 'Zweimal {{name}}', help: '<b>Schreib</b><br>oder<br>scanne' } }, []],
  [{ Scan: { twice: 'Noch einmal' } }, ['Scan.twice: {{name}} is missing']],
  [
    { Scan: { twice: '{{ name }}' } },
    ['Scan.twice: {{name}} is missing', 'Scan.twice: {{ name }} is not in the English text'],
  ],
  [{ Scan: { help: 'Scanne<br>oder <b>schreib</b>' } }, ['Scan.help: <br> (2) is missing']],
  [{ Scan: { off: 'AUS' } }, ['Scan.off: English has no such text']],
])('compares the translation %j with the English texts', (translation, faults) => {
  expect(faultsOfTranslation(readTexts(JSON.stringify(translation)), english)).toEqual(faults);
});

describe('the languages of the wallet', () => {
  const folder = 'apps/wallet/src/assets/i18n';
  const wallet = readTexts(readFileSync(`${folder}/en-US.json`, 'utf8'));
  const onlyEnglish = [
    'Notification.allowNotifications',
    'Notification.itemNameMissing',
    'Notification.noMessage',
    'Notification.receivedAt',
    'ProductDetails.viewInAR',
  ];

  it('all hold every text but the same five', () => {
    for (const file of globSync(`${folder}/!(en-US).json`)) {
      const translated = readTexts(readFileSync(file, 'utf8'));
      expect([...wallet.keys()].filter((key) => !translated.has(key)).sort(), file).toEqual(onlyEnglish);
    }
  });
});
