import { afterEach, describe, expect, it, vi } from 'vitest';
import type { ProtocolEventSummary, TransferEventSummary } from '../../../../models/event.ts';
import { CertificateSummaryBuilder } from './certificate-summary.ts';

const transfer = (blockNumber: number) => ({ blockNumber }) as TransferEventSummary;
const repair = { timestamp: 1 } as ProtocolEventSummary;

describe('The summary of a certificate', () => {
  afterEach(() => void vi.restoreAllMocks());

  it('holds what has arrived, false included', () => {
    const builder = new CertificateSummaryBuilder().setCertificateId('42').setIsRequestable(false);
    const summary = builder.build();
    builder.setMessageSenders({});

    expect(Object.entries(summary)).toEqual([
      ['certificateId', '42'],
      ['isRequestable', false],
    ]);
  });

  it('tells the owner whatever the letter case, and warns of the old name', () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const { owner } = new CertificateSummaryBuilder().setOwner('0xaB', '0xAb').build();

    expect(owner!.isOwner).toBe(true);
    expect(warn).not.toHaveBeenCalled();
    expect(JSON.stringify(owner)).toBe('{"publicKey":"0xaB","address":"0xaB","isOwner":true}');
    expect(warn).toHaveBeenCalledOnce();
  });

  it('lists the transfers by block, then what issuers noted', () => {
    const builder = new CertificateSummaryBuilder().setZerlinEvents([repair]);
    const { events } = builder.setEvents([transfer(1), transfer(3)]).build();

    expect(events!.all).toEqual([transfer(1), transfer(3), repair]);
    expect(Object.keys(JSON.parse(JSON.stringify(events)) as object)).toEqual(['transfer', 'zerlinEvents']);
  });
});
