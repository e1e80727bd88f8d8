import type { WriteMemo } from '../memos/write-memo.js';
import type { WriteText } from './write-text.js';

/** The same services for work that the user can stop: what they have models write ends with the signal. */
export function withStop<Services extends { writeText?: WriteText; writeMemo?: WriteMemo }>(
  services: Services,
  signal: AbortSignal | undefined,
): Services {
  const { writeText, writeMemo } = services;
  return {
    ...services,
    ...(writeText && { writeText: (request) => writeText({ signal, ...request }) }),
    ...(writeMemo && { writeMemo: (request) => writeMemo({ signal, ...request }) }),
  };
}
