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

/** Takes a certificate link apart. What it lacks is missing in the result, or no number: the caller decides. */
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

/** Fails with the network that the host belongs to, if it is not the wallet's. */
export function isRightChain(services: Services<'configuration'>, hostname: string): true {
  const chain = findChainFromHostname(services, hostname);
  if (chain !== services.configuration.zerlinConfiguration.networkName) throw new WrongChainError(chain);
  return true;
}

/** The wallet's own network comes first: its host may have been changed to that of another. */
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
