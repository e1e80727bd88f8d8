import { networkInterfaces } from 'node:os';

/** Where other devices in the local network reach this machine. */
export function listLanAddresses(): string[] {
  try {
    return Object.values(networkInterfaces())
      .flatMap((addresses) => addresses ?? [])
      .filter(({ family, internal }) => family === 'IPv4' && !internal)
      .map(({ address }) => address);
  } catch {
    // Some sandboxes forbid the question.
    return [];
  }
}
