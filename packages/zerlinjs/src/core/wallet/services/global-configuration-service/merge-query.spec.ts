import { describe, expect, it } from 'vitest';
import { GlobalConfigurationService } from './global-configuration-service.ts';

const off = {
  isRequestable: false,
  content: false,
  issuer: false,
  owner: false,
  events: false,
  zerlinEvents: false,
  advanced: { languages: ['fr-FR'] },
  messageSenders: false,
  recover: false,
};

const configured = () => {
  const service = new GlobalConfigurationService();
  return service.setDefaultQuery({ ...service.defaultQuery, advanced: { languages: ['fr-FR'] } });
};

describe('What a certificate read fetches', () => {
  it('is the default itself when the caller names nothing', () => {
    const service = configured();

    expect(service.getMergedQuery()).toBe(service.defaultQuery);
    expect(service.getMergedQuery({})).toBe(service.defaultQuery);
  });

  it.each([
    [{ content: true }, { content: true }],
    [{ recover: true }, { recover: true }],
    [{ issuer: true }, { issuer: { waitingIdentity: false, forceRefresh: false } }],
    [
      { issuer: { forceRefresh: true }, content: { forceRefresh: true } },
      { issuer: { waitingIdentity: false, forceRefresh: true }, content: { forceRefresh: true } },
    ],
    [{ advanced: { zerlinProofToken: 'token' } }, { advanced: { languages: ['fr-FR'], zerlinProofToken: 'token' } }],
    [{ somethingElse: true } as object, {}],
  ])('is only what the caller names: %o', (query, on) => {
    expect(configured().getMergedQuery(query)).toEqual({ ...off, ...on });
  });

  it('takes an issuer default that lacks members, and leaves out parts that the default lacks', () => {
    const service = new GlobalConfigurationService().setDefaultQuery({ issuer: { waitingIdentity: true } });

    expect(service.getMergedQuery({ issuer: true, recover: true })).toEqual({ issuer: { waitingIdentity: true } });
  });
});
