import type { LookupAddress } from 'node:dns';
import { isIP } from 'node:net';
import { isPublicAddress } from './public-address.js';
import { SafeFetchError } from './safe-fetch-error.js';

/** The one address that a hop may connect to, and the name it stands for. */
export type Destination = { address: string; family: 4 | 6; hostname: string };

export type Lookup = (
  hostname: string,
  options: { all: true; verbatim: true },
  callback: (error: Error | null, addresses: LookupAddress[]) => void,
) => void;

/** Names under which cloud platforms tell a machine its own credentials. */
const METADATA_HOSTS = [
  'metadata',
  'instance-data',
  'metadata.google.internal',
  'metadata.azure.internal',
  'instance-data.ec2.internal',
];
const METADATA_DOMAINS = ['.metadata.google.internal', '.metadata.azure.internal'];

export async function resolveDestination(url: URL, lookup: Lookup): Promise<Destination> {
  const hostname = normalizedHostname(url);
  if (!hostname || isMetadataHostname(hostname)) throw blocked();
  const literalFamily = isIP(hostname);
  const addresses = literalFamily
    ? [{ address: hostname, family: literalFamily }]
    : await lookUpAll(hostname, lookup);

  // One private address among public ones is enough: the name may answer with it next time.
  if (!addresses.every(({ address }) => isPublicAddress(address))) throw blocked();
  const { address, family } = addresses[0]!;
  if ((family !== 4 && family !== 6) || isIP(address) !== family) {
    throw new SafeFetchError('DNS_UNAVAILABLE', 'Destination name returned an invalid address');
  }
  return { address, family, hostname };
}

async function lookUpAll(hostname: string, lookup: Lookup): Promise<LookupAddress[]> {
  try {
    const addresses = await new Promise<LookupAddress[]>((resolve, reject) => {
      lookup(hostname, { all: true, verbatim: true }, (error, found) =>
        error ? reject(error) : resolve(found),
      );
    });
    if (addresses.length > 0) return addresses;
  } catch {
    // Reported like an empty answer: the system's own text could tell of the user's network.
  }
  throw new SafeFetchError('DNS_UNAVAILABLE', 'Destination name could not be resolved');
}

function normalizedHostname(url: URL): string {
  return url.hostname
    .replace(/^\[(.*)\]$/, '$1')
    .replace(/\.$/, '')
    .toLowerCase();
}

function isMetadataHostname(hostname: string): boolean {
  return METADATA_HOSTS.includes(hostname) || METADATA_DOMAINS.some((domain) => hostname.endsWith(domain));
}

function blocked(): SafeFetchError {
  return new SafeFetchError('DESTINATION_BLOCKED', 'Destination is not public');
}
