import type { CertificateLink, CertificateLinkParts } from '../../../../models/link.ts';
import type { NETWORK } from '../../../../models/network.ts';
import type { ZerlinTokenId } from '../../../../models/token-id.ts';
import { WrongChainError } from '../../../../models/wrong-chain-error.ts';
import { simplifiedParsedURL } from '../../../libs/url.ts';
import type { Services } from '../../service.ts';

export interface LinkHosts {
  networkName: NETWORK;
  deepLink: string;
  alternativeDeeplink?: readonly string[];
}

/** Writes `https://<host>/[<suffix>/]<certificate>,<passphrase>`. */
export function createLink(
  { configuration }: Services<'configuration'>,
  certificateId: ZerlinTokenId,
  passphrase: string,
  customDeepLink?: string,
  suffix?: string,
): CertificateLink {
  const host = customDeepLink || configuration.zerlinConfiguration.deepLink;
  const base = host.includes('://') ? host : `https://${host}`;
  const folder = base.endsWith('/') ? base : `${base}/`;
  return { certificateId, passphrase, link: `${folder}${suffix ? `${suffix}/` : ''}${certificateId},${passphrase}` };
}

/** Parses a certificate link. A missing id is NaN and a missing passphrase undefined; the caller must check. */
export function readLink(services: Services<'configuration'>, link: string, checkChain = true): CertificateLinkParts {
  const url = simplifiedParsedURL(link);
  if (!url) throw new Error('This is no link');
  if (checkChain) isRightChain(services, url.hostname);

  const segments = url.pathname.split('/');
  const [certificateId = '', passphrase] = segments.at(-1)!.split(',');
  return {
    method: segments.length > 2 ? segments[1]! : 'requestOwnership',
    certificateId: parseInt(certificateId),
    passphrase,
  };
}

/** Throws a `WrongChainError`, naming the host's network, if that is not the wallet's. */
export function isRightChain(services: Services<'configuration'>, hostname: string): true {
  const chain = findChainFromHostname(services, hostname);
  if (chain !== services.configuration.zerlinConfiguration.networkName) throw new WrongChainError(chain);
  return true;
}

/** Checks the wallet's own network first, because its custom host may also be another network's. */
export function findChainFromHostname(
  { configuration }: Services<'configuration'>,
  hostname: string,
): NETWORK | undefined {
  const networks = [configuration.zerlinConfiguration, ...Object.values(configuration.supportedConfigurations)];
  return networks.find((network) => findHostNameInConfig(hostname, network))?.networkName;
}

export function findHostNameInConfig(hostname: string, network: LinkHosts): NETWORK | undefined {
  const sameHost = withoutPort(network.deepLink) === withoutPort(hostname);
  return sameHost || network.alternativeDeeplink?.includes(hostname) ? network.networkName : undefined;
}

const withoutPort = (host: string): string => host.split(':')[0]!;
