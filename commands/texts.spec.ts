import { basename } from 'node:path';
import { describe, expect, it } from 'vitest';
import { faultsOfPermissions, faultsOfTranslation, filesWithout, readTexts, unknownKeys } from './texts.ts';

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

it.each<[{ Scan?: object }, string[]]>([
  [{}, []],
  [{ Scan: { on: undefined } }, ['Scan.on: is not translated']],
  [{ Scan: { twice: 'Noch einmal' } }, ['Scan.twice: {{name}} is missing']],
  [
    { Scan: { twice: '{{ name }}' } },
    ['Scan.twice: {{name}} is missing', 'Scan.twice: {{ name }} is not in the English text'],
  ],
  [{ Scan: { help: 'Scanne<br>oder <b>schreib</b>' } }, ['Scan.help: <br> (2) is missing']],
  [{ Scan: { off: 'AUS' } }, ['Scan.off: English has no such text']],
])('compares a German table with %j with the English one', ({ Scan }, faults) => {
  const german = {
    Scan: { on: 'AN', twice: 'Zweimal {{name}}', help: '<b>Schreib</b><br>oder<br>scanne', ...Scan },
    History: { repair: 'Reparatur durch', slide1: { title: 'Eins' } },
    transparency: 'Transparenz',
  };
  expect(faultsOfTranslation(readTexts(JSON.stringify(german)), english)).toEqual(faults);
});

it.each([
  ['en-US', 'The camera scans codes.', []],
  ['en-US', 'The camera scans.', ['NSCameraUsageDescription: Info.plist has another text']],
  ['zh-TW', 'The camera scans codes.', []],
  ['zh-CN', 'The camera scans codes.', ['NSCameraUsageDescription: is not translated into zh-Hans']],
])('compares what an iPhone asks in %s with "%s"', (code, english, faults) => {
  const plist = `<key>NSCameraUsageDescription</key>\n\t<string>${english}</string>`;
  const localizations = {
    en: { stringUnit: { value: 'The camera scans codes.' } },
    'zh-Hant': { stringUnit: { value: '相機用於掃描代碼。' } },
  };
  expect(faultsOfPermissions(code, plist, { strings: { NSCameraUsageDescription: { localizations } } })).toEqual(
    faults,
  );
});

it.each([
  ['zh-TW', []],
  // Some files go by the language, which they know, and others by the whole code.
  ['pt-PT', ['translation.service.ts', 'date-locale.ts', 'outdated-browser.js']],
  [
    'la',
    [
      ...['translation.service.ts', 'date-locale.ts', 'outdated-browser.js'],
      ...['index.web.html', 'Info.plist', 'project.pbxproj'],
    ],
  ],
])('finds the lists that lack the language %s', (code, files) => {
  expect(filesWithout(code).map((file) => basename(file))).toEqual(files);
});
