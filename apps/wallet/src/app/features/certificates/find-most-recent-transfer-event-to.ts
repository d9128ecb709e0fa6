import type { CertificateEventsSummary, TransferEventSummary } from '@zerlin/zerlinjs';

/** When an address last received the certificate. Letter case counts. */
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
