import { afterEach, describe, expect, it, vi } from 'vitest';
import { settings } from '../test/made-up-settings.ts';
import { production } from './production.ts';
import { appSettings, readSettings } from './settings.ts';

describe('The deployment', () => {
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.resetModules();
  });

  it('is the sandbox, on the page’s own origin, unless the build says otherwise', async () => {
    const { deployment } = await import('./index.ts');

    expect(deployment.name).toBe('sandbox');
    expect(deployment.services.indexing).toBe('/sandbox/indexing');
  });

  it('is production, with the secrets that the build was given', async () => {
    vi.stubGlobal('PRODUCTION_SETTINGS', JSON.stringify(readSettings(appSettings, { ...settings, OTHER: 'x' })));
    const { deployment } = await import('./index.ts');

    expect(deployment.name).toBe('production');
    expect(deployment.services.indexing).toBe('https://indexing.maker.example');
    expect(deployment.backupSecret).toBe(settings.BACKUP_SECRET);
    expect(JSON.stringify(deployment)).not.toMatch(/sandbox|localhost|undefined/);
  });

  it.each([
    [undefined, []],
    ['https://one.example https://two.example:8443', ['https://one.example', 'https://two.example:8443']],
  ])('takes %s for the origins of partners', (given, origins) => {
    const all = readSettings(appSettings, { ...settings, CUSTODIAL_PARTNER_ORIGINS: given });

    expect(production(all).custodialPartnerOrigins).toEqual(origins);
    const wrong = { ...settings, CUSTODIAL_PARTNER_ORIGINS: 'https://one.example/' };
    expect(() => readSettings(appSettings, wrong)).toThrow(/: CUSTODIAL_PARTNER_ORIGINS$/);
  });

  it('names the settings that are missing or malformed, and none of their values', () => {
    const given = { ...settings, BACKUP_SECRET: 'too short', PUSH_IOS_KEY: undefined };

    expect(() => readSettings(appSettings, given)).toThrow(/: BACKUP_SECRET, PUSH_IOS_KEY$/);
  });
});
