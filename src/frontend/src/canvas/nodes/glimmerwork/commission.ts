import { cutText } from '../../../../../shared/cut-text.js';
import {
  type CommissionedPiece,
  GLIMMERWORK_CATEGORIES,
  type GlimmerworkCommission,
  type GlimmerworkMode,
  type GlimmerworkProviders,
  MAX_CATEGORY_LENGTH,
} from '../../../../../shared/glimmerwork.js';
import type { NodeData } from '../../../../../shared/graph/graph-records.js';
import { recordOf } from '../../../../../shared/unknown-values.js';
import { sendJson } from '../../../lib/api.js';
import { explainFailure } from '../../../lib/explain-failure.js';
import type { CanvasOps } from '../../controller/canvas-ops.js';
import { textIn } from '../../graph/node-fields.js';

export type GlimmerworkData = NodeData &
  Partial<Pick<GlimmerworkCommission, 'category' | 'custom' | 'guidance' | 'mode' | 'provider'>> &
  Partial<Pick<CommissionedPiece, 'slug' | 'title' | 'statement' | 'seeds' | 'needsAttention'>> & {
    model?: unknown;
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
  const isThere = dreamers.length === 0 || dreamers.some(({ id }) => id === wanted);
  const provider = isThere ? wanted : dreamers[0]!.id;
  const word = cutText(textIn(data.category).trim(), MAX_CATEGORY_LENGTH);
  return {
    category: word || (custom ? '' : GLIMMERWORK_CATEGORIES[0]),
    // A small model cannot build a world.
    mode: provider === 'local' ? 'open' : mode,
    provider,
  };
}

/** Commissions a piece, which can take many minutes. The node tells how it goes. */
export async function commissionPiece(
  canvas: CanvasOps,
  nodeId: string,
  wishes: Wishes,
  seeds: string[],
): Promise<void> {
  const {
    custom = false,
    guidance = '',
    mode = 'world',
    projectId,
  }: GlimmerworkData = canvas.getNode(nodeId)?.data ?? {};
  const { category, provider } = wishes;
  canvas.updateNodeData(nodeId, {
    ...{ category, custom, guidance, mode, provider },
    status: 'generating',
    errorMessage: null,
  });
  try {
    const request: GlimmerworkCommission = { ...wishes, custom, guidance, projectId, seeds };
    const piece = await sendJson<CommissionedPiece>('POST', '/api/glimmerwork/generate', request);
    const { slug, title, statement, model, needsAttention } = piece;
    canvas.updateNodeData(nodeId, {
      ...{ slug, title, statement, model, needsAttention, seeds: piece.seeds },
      status: 'complete',
    });
  } catch (error) {
    const errorMessage = explainFailure(error, { otherwise: 'Generation failed ({status})' });
    canvas.updateNodeData(nodeId, { status: 'error', errorMessage });
  }
}

export function artistOf({ model }: GlimmerworkData): string {
  return textIn(recordOf(model).label);
}
