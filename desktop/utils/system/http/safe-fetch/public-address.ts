import { isIP, isIPv4, isIPv6 } from 'node:net';

type Range = { prefix: number[]; bits: number };

const IPV4_RANGES = toRanges(ipv4Bytes, [
  '0.0.0.0/8', // "this network"
  '10.0.0.0/8', // private use
  '100.64.0.0/10', // carrier-grade NAT
  '127.0.0.0/8', // loopback
  '169.254.0.0/16', // link-local, with the metadata service of cloud platforms
  '172.16.0.0/12', // private use
  '192.0.0.0/24', // protocol assignments
  '192.0.2.0/24', // documentation
  '192.31.196.0/24', // AS112 service
  '192.52.193.0/24', // multicast tunnelling
  '192.88.99.0/24', // former 6to4 relays
  '192.168.0.0/16', // private use
  '192.175.48.0/24', // AS112 delegation
  '198.18.0.0/15', // benchmarking
  '198.51.100.0/24', // documentation
  '203.0.113.0/24', // documentation
  '224.0.0.0/4', // multicast
  '240.0.0.0/4', // reserved, with the broadcast address
]);

const [IPV4_MAPPED, GLOBAL_UNICAST] = toRanges(ipv6Bytes, ['::ffff:0:0/96', '2000::/3']) as [Range, Range];

/** Inside the global-unicast block, yet not on the public internet. */
const IPV6_RANGES = toRanges(ipv6Bytes, [
  '2001::/23', // protocol assignments, with Teredo
  '2001:db8::/32', // documentation
  '2002::/16', // 6to4, which leads to any IPv4 address
  '3fff::/20', // documentation
]);

/** True only for an address literal, in brackets or not, that belongs to the public internet. */
export function isPublicAddress(address: string): boolean {
  const literal = stripBrackets(String(address));
  const family = isIP(literal);
  return family === 4 ? isPublicIpv4(literal) : family === 6 && isPublicIpv6(literal);
}

function isPublicIpv4(address: string): boolean {
  const bytes = ipv4Bytes(address);
  return bytes !== null && !IPV4_RANGES.some((range) => hasPrefix(bytes, range));
}

function isPublicIpv6(address: string): boolean {
  const bytes = ipv6Bytes(address);
  if (!bytes) return false;
  if (hasPrefix(bytes, IPV4_MAPPED)) return isPublicIpv4(bytes.slice(12).join('.'));
  return hasPrefix(bytes, GLOBAL_UNICAST) && !IPV6_RANGES.some((range) => hasPrefix(bytes, range));
}

function hasPrefix(bytes: number[], { prefix, bits }: Range): boolean {
  return prefix.every((byte, index) => {
    const ignoredBits = Math.min(8, Math.max(0, (index + 1) * 8 - bits));
    return bytes[index]! >> ignoredBits === byte >> ignoredBits;
  });
}

function ipv4Bytes(address: string): number[] | null {
  return isIPv4(address) ? address.split('.').map(Number) : null;
}

function ipv6Bytes(address: string): number[] | null {
  const literal = stripBrackets(address.toLowerCase());
  // A zone index names an interface of this machine.
  if (literal.includes('%') || !isIPv6(literal)) return null;
  const [head = '', tail] = literal.replace(/\d+\.\d+\.\d+\.\d+$/, toHexGroups).split('::');
  const left = head ? head.split(':') : [];
  const right = tail ? tail.split(':') : [];
  const zeros = new Array(8 - left.length - right.length).fill('0');
  return [...left, ...zeros, ...right].flatMap((group) => {
    const value = Number.parseInt(group, 16);
    return [value >> 8, value & 0xff];
  });
}

function toHexGroups(ipv4: string): string {
  const [a = 0, b = 0, c = 0, d = 0] = ipv4.split('.').map(Number);
  return `${(a * 256 + b).toString(16)}:${(c * 256 + d).toString(16)}`;
}

function stripBrackets(host: string): string {
  return host.replace(/^\[(.*)\]$/, '$1');
}

function toRanges(toBytes: (address: string) => number[] | null, blocks: string[]): Range[] {
  return blocks.map((block) => {
    const [address = '', bits] = block.split('/');
    return { prefix: toBytes(address)!, bits: Number(bits) };
  });
}
