import { estimateTokens } from '#shared/models/estimate-tokens.js';

/** What a chat request receives from memory. The order of the pieces is their rank when tokens are short. */
export type ContextBundle = {
  version: 1;
  threadId: string | null;
  projectId: string | null;
  pieces: BundlePiece[];
  totalTokenEstimate: number;
  builtAt: string;
};

/** The layers, in the order of the pieces. The payload inspector shows these names. */
export type LayerName =
  | 'environment'
  | 'self-note'
  | 'guiding-star'
  | 'keystones'
  | 'partnerKeystones'
  | 'timelineHint'
  | 'categoryContext'
  | 'crossProjectHint'
  | 'threadBrief'
  | 'open-todos'
  | 'relevantMemories';

export type BundlePiece = {
  layer: LayerName;
  /** For the payload inspector; models never see it. */
  reason: string;
  content: string;
  tokenEstimate: number;
};

export type BundleRequest = {
  projectId?: string;
  threadId?: string;
  /** Tells which model family will answer. */
  reqPath?: string;
  workMode?: boolean;
  userMessage?: string;
  /** What the user wrote before that in the same conversation. */
  previousMessage?: string;
  /** The turns that the conversation consists of so far, as far as the canvas knows. */
  heldTurns?: readonly string[];
  /** With the one that begins here. */
  turnIds?: readonly string[];
  /** A model on this machine answers: what was said goes to no provider. */
  isLocal?: boolean;
};

/** One source of the bundle. With nothing to say it answers undefined; a failure costs only its own piece. */
export type Layer = (request: BundleRequest) => Promise<BundlePiece | undefined>;

export function createPiece(layer: LayerName, reason: string, content: string): BundlePiece {
  return { layer, reason, content, tokenEstimate: estimateTokens(content) };
}

/** Not in the piece itself, which the payload inspector shows. */
const quotedMemories = new WeakMap<BundlePiece, readonly string[]>();

/** Notes from which memories a piece quotes, by their ids. */
export function noteQuoted(piece: BundlePiece, memoryIds: readonly string[]): BundlePiece {
  quotedMemories.set(piece, memoryIds);
  return piece;
}

export function listQuoted(pieces: readonly BundlePiece[]): string[] {
  return pieces.flatMap((piece) => quotedMemories.get(piece) ?? []);
}

export function sumTokens(pieces: readonly BundlePiece[]): number {
  return pieces.reduce((sum, piece) => sum + piece.tokenEstimate, 0);
}
