// Unpacks the fetched browser, its libraries and its font to the temporary folder, which `index.ts` sets.
import { inflate } from '@sparticuz/chromium';
import { fileURLToPath } from 'node:url';

for (const file of ['al2023.tar.br', 'fonts.tar.br', 'swiftshader.tar.br', 'chromium.br']) {
  await inflate(fileURLToPath(new URL(`node_modules/@sparticuz/chromium/bin/${file}`, import.meta.url)));
}
