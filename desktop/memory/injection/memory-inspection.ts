import { cutText } from '../../../src/shared/cut-text.js';
import { type BundlePiece, sumTokens } from '../bundle/pieces.js';
import type { MemoryServices } from '../pipeline-context.js';

/** What the payload inspector shows of the latest chat request's memory. */
export type MemoryInspection = {
  /** ISO 8601. */
  timestamp: string;
  /** The path of the request. */
  route: string;
  threadId?: string | null;
  projectId?: string | null;
  /** Present when there was nothing to add. */
  skipped?: true;
  reason?: string;
  totalTokenEstimate: number;
  piecesCount: number;
  pieces: (BundlePiece & { contentPreview: string })[];
  /** What memory added, without the caller's own instructions. */
  systemMessage: string | null;
  messagesCount: number;
  /** The canvas sent keystones, which then take the place of those in memory. */
  canvasHasKeystones: boolean;
};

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
    lastPayloadInspection.memory = inspection;
    lastPayloadInspection.timestamp = nowMs;
  };
}
