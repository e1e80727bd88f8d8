/*
 * Turns a node's data into a commission, sends it off and writes the outcome back into the node.
 * `readWishes` fills in what the user left open, `commissionPiece` marks the node as generating
 * and waits for the errand, and then `hang` or `tellFailure` sets the final status. The node's
 * data is the only state here, so whoever shows the node can follow the work by its `status`.
 */
import { explainFailure, type Failure } from '#lib/server/explain-failure.js';
import { runErrand } from '#lib/work/errands.js';
import {
  type CommissionedPiece,
  GLIMMERWORK_CATEGORIES,
  type GlimmerworkCommission,
  type GlimmerworkMode,
  type GlimmerworkProviders,
  type KeptPiece,
  MAX_CATEGORY_LENGTH,
} from '#shared/graph/glimmerwork.js';
import type { NodeData } from '#shared/graph/graph-records.js';
import { cutText } from '#shared/texts/cut-text.js';
import { isStopped } from '#shared/values/is-stopped.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';

export const COMMISSION_PATH = '/api/glimmerwork/generate';
export const COMMISSION_FAILURE: Failure = {
  otherwise: 'Generation failed ({status})',
  elsewhere: 'The artwork was not made',
};

export type GlimmerworkData = NodeData &
  Partial<Pick<GlimmerworkCommission, 'category' | 'custom' | 'guidance' | 'mode' | 'provider'>> &
  Partial<Pick<CommissionedPiece, 'slug' | 'title' | 'statement' | 'seeds' | 'needsAttention'>> & {
    model?: unknown;
    /** When the user has last asked for a piece. */
    commissionedAt?: string;
    errorMessage?: string | null;
  };

export type Wishes = {
  /** Empty while the user has not typed a word of their own. */
  category: string;
  mode: GlimmerworkMode;
  provider: string;
};

/** What the node asks for as it stands. */
export function readWishes(data: GlimmerworkData, dreamers: GlimmerworkProviders['providers']): Wishes {
  const { custom, mode = 'world' } = data;
  const wanted = data.provider || 'anthropic';
  // An empty list counts as not knowing, so the wanted provider stays. Only a list that lacks it
  // leads to the first one there.
  const isThere = dreamers.length === 0 || dreamers.some(({ id }) => id === wanted);
  const provider = isThere ? wanted : dreamers[0]!.id;
  // A word of blanks becomes empty. With `custom` it stays so, and without it the first listed
  // category steps in.
  const word = cutText(textOf(data.category).trim(), MAX_CATEGORY_LENGTH);
  return {
    category: word || (custom ? '' : GLIMMERWORK_CATEGORIES[0]),
    // A small model cannot build a world.
    mode: provider === 'local' ? 'open' : mode,
    provider,
  };
}

/** Where the piece will hang: the server knows its commission by it. */
export function placeOf({ graphId }: Pick<CanvasOps, 'graphId'>, nodeId: string): string {
  return `${graphId}/${nodeId}`;
}

/** Commissions a piece, which can take many minutes. The node tells how it goes. */
export async function commissionPiece(
  canvas: CanvasOps,
  nodeId: string,
  wishes: Wishes,
  seeds: string[],
): Promise<void> {
  // `mode` comes from the node and not from `wishes`: with a local provider the request says
  // "open", while the node keeps "world" for when another provider is chosen. `slug` is read now
  // to know later whether there was a piece before.
  const {
    custom = false,
    guidance = '',
    mode = 'world',
    projectId,
    slug,
  }: GlimmerworkData = canvas.getNode(nodeId)?.data ?? {};
  const { category, provider } = wishes;
  canvas.updateNodeData(nodeId, {
    ...{ category, custom, guidance, mode, provider },
    commissionedAt: new Date().toISOString(),
    status: 'generating',
    errorMessage: null,
  });
  try {
    const place = placeOf(canvas, nodeId);
    const request: GlimmerworkCommission = { ...wishes, custom, guidance, projectId, seeds, place };
    // The errand's name is built from the place, and the node's component listens under the same
    // name, so both must change together.
    hang(canvas, nodeId, await runErrand<CommissionedPiece>(`art/${place}`, COMMISSION_PATH, request));
  } catch (error) {
    // Stopping is no failure: the node goes back to its earlier piece, or to "idle" if it had
    // none.
    if (isStopped(error)) canvas.updateNodeData(nodeId, { status: slug ? 'complete' : 'idle' });
    else tellFailure(canvas, nodeId, explainFailure(error, COMMISSION_FAILURE));
  }
}

/** Puts a piece into its node. */
export function hang(canvas: CanvasOps, nodeId: string, piece: Omit<KeptPiece, 'created'>): void {
  // Fields are picked by name, so that `created` of a kept piece does not get into the node's
  // data.
  const { slug, title, statement, model, needsAttention, seeds } = piece;
  canvas.updateNodeData(nodeId, {
    ...{ slug, title, statement, model, needsAttention, seeds },
    status: 'complete',
    errorMessage: null,
  });
}

export function tellFailure(canvas: CanvasOps, nodeId: string, errorMessage: string): void {
  // Leaves `slug` and the other fields of an earlier piece in place.
  canvas.updateNodeData(nodeId, { status: 'error', errorMessage });
}

export function artistOf({ model }: GlimmerworkData): string {
  return textOf(recordOf(model).label);
}
