import type { CertificateEventsSummary, TransferEventSummary } from '@zerlin/zerlinjs';

/** The latest transfer to an address. The comparison is case-sensitive. */
export function findMostRecentTransferEventTo(
  events: Partial<Pick<CertificateEventsSummary, 'transfer'>>,
  to: string,
): TransferEventSummary | null {
  const received = events.transfer?.filter(({ returnValues }) => returnValues['_to'] === to) ?? [];
  const time = (event: TransferEventSummary): number => event.timestamp ?? 0;
  return received.reduce<TransferEventSummary | null>(
    (latest, event) => (latest && time(latest) >= time(event) ? latest : event),
    null,
  );
}
