import { isAddress } from 'viem';
import { Service } from '../server.ts';

/** The maker's wallet API: it notes which wallet wants to hear of which brand. */
export const brandRequests = (): Service =>
  new Service().on('POST', '/brand/subscribe', ({ body }) => {
    const { address, brand } = body as Record<string, unknown>;
    const isComplete = isAddress(String(address)) && typeof brand === 'string' && brand;
    return new Response(null, { status: isComplete ? 204 : 400 });
  });
