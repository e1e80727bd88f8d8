import type { WriteText } from './write-text.js';

/** The same services for work that the user can stop: what they have models write ends with the signal. */
export function withStop<Services extends { writeText: WriteText }>(
  services: Services,
  signal: AbortSignal | undefined,
): Services {
  return { ...services, writeText: (request) => services.writeText({ signal, ...request }) };
}
