import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import type { Locator, Page } from 'playwright-core';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';

const wasm = fileURLToPath(import.meta.resolve('zxing-wasm/reader/zxing_reader.wasm'));
prepareZXingModule({ overrides: { wasmBinary: readFileSync(wasm).buffer } });

/** What a phone reads when it is held to the screen, or to an element. */
export const readCode = async (shown: Page | Locator): Promise<string | undefined> =>
  (await readBarcodes(await shown.screenshot(), { formats: ['QRCode'] }))[0]?.text;
