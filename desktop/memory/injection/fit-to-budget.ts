import { isLocalModelId } from '../../utils/model-id/model-id.js';
import { type BundlePiece, estimateTokens } from '../bundle/pieces.js';

/** Below this, a few cut keystones are not worth their heading. */
const MIN_TOKENS_FOR_CUT_KEYSTONES = 100;

export function pickBundleTokenBudget(options: {
  reqPath?: unknown;
  model?: unknown;
  cloudBudget: number;
  localBudget: number;
}): number {
  const { reqPath, model, cloudBudget, localBudget } = options;
  const isLocalRoute = typeof reqPath === 'string' && reqPath.includes('local-chat');
  return isLocalRoute || isLocalModelId(model) ? localBudget : cloudBudget;
}

/** The pieces that fit, in their order. One that is too long does not keep out shorter ones after it. */
export function fitToBudget(pieces: readonly BundlePiece[], budget: number): BundlePiece[] {
  let remaining = budget;
  return pieces.flatMap((piece) => {
    const fitting = piece.tokenEstimate <= remaining ? piece : cutKeystones(piece, remaining);
    if (!fitting) return [];
    remaining -= fitting.tokenEstimate;
    return [fitting];
  });
}

/** As many whole keystones as fit; no other piece makes sense in part. */
function cutKeystones(piece: BundlePiece, tokens: number): BundlePiece | undefined {
  if (piece.layer !== 'keystones' || tokens <= MIN_TOKENS_FOR_CUT_KEYSTONES) return undefined;
  let text = '';
  for (const line of piece.content.split('\n')) {
    if (text.length + line.length + 1 > tokens * 4) break;
    text += `${line}\n`;
  }
  if (!text) return undefined;
  return {
    ...piece,
    content: text.trimEnd(),
    reason: `${piece.reason} (truncated to fit budget)`,
    tokenEstimate: estimateTokens(text),
  };
}
