import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { environment } from '../data/environment.ts';
import { EnvironmentService } from './environment-service.ts';

describe('The environment', () => {
  beforeEach(() => {
    vi.spyOn(console, 'info').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
  });
  afterEach(() => {
    vi.unstubAllEnvs();
    vi.restoreAllMocks();
  });

  it('is prod, unless `mivexEnv` names another', () => {
    expect(new EnvironmentService().environment).toBe(environment.prod);
    vi.stubEnv('mivexEnv', 'dev');
    expect(new EnvironmentService().environment).toBe(environment.dev);
  });

  it.each(['nowhere', 'constructor'])('can’t be %s', (name) => {
    vi.stubEnv('mivexEnv', name);
    expect(() => new EnvironmentService()).toThrow(`this env ${name} does not exist`);
  });
});
