/*
 * Turns the pieces of one injection into the record that the payload inspector shows, with totals
 * and a short preview of each piece.
 */
import type { MemoryInspection } from '#shared/chat/payload-inspection.js';
import { cutText } from '#shared/texts/cut-text.js';
import { type BundlePiece, sumTokens } from '../bundle/pieces.js';
import type { MemoryServices } from '../pipeline-context.js';

type Injection = Omit<MemoryInspection, 'timestamp' | 'totalTokenEstimate' | 'piecesCount' | 'pieces'>;

const PREVIEW_LENGTH = 500;

/** Shows an injection in the payload inspector, in place of the one before. */
export function createInjectionInspector({
  lastPayloadInspection,
  clock,
}: Pick<MemoryServices, 'lastPayloadInspection' | 'clock'>) {
  return function inspectInjection(injection: Injection, pieces: BundlePiece[]): void {
    const nowMs = clock.now();
    const inspection: MemoryInspection = {
      timestamp: new Date(nowMs).toISOString(),
      ...injection,
      totalTokenEstimate: sumTokens(pieces),
      piecesCount: pieces.length,
      pieces: pieces.map((piece) => ({ ...piece, contentPreview: cutText(piece.content, PREVIEW_LENGTH) })),
    };
    // The object is shared, and others hold on to it, so its fields are replaced and not the
    // object itself. The same moment goes into both timestamps, once as ISO text and once in
    // milliseconds.
    lastPayloadInspection.memory = inspection;
    lastPayloadInspection.timestamp = nowMs;
  };
}
