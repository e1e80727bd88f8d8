import { LONG_KEYSTONE_LENGTH } from '#shared/memory/keystones.js';
import { estimateTokens } from '#shared/models/estimate-tokens.js';
import { fitText } from '#shared/texts/cut-text.js';
import { isLocalModelId } from '../../utils/models/model-id/model-id.js';
import type { BundlePiece } from '../bundle/pieces.js';

/** Below this, a few cut keystones are not worth their heading. */
const MIN_TOKENS_FOR_CUT_KEYSTONES = 100;
/** What does most harm when it is forgotten comes first: an allergy before the glossary. */
const SECTIONS_BY_WEIGHT = ['Constraint', 'Rule', 'Objective', 'Identity', 'Preference', 'Glossary'];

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
  const recalled = pieces.find(({ layer }) => layer === 'relevantMemories')?.tokenEstimate ?? 0;
  let remaining = budget;
  return pieces.flatMap((piece) => {
    // What is recalled for this very message keeps its place beside many keystones, if a third is enough.
    const isShared = piece.layer === 'keystones' && recalled * 3 <= remaining;
    const room = isShared ? remaining - recalled : remaining;
    const fitting = piece.tokenEstimate <= room ? piece : cutKeystones(piece, room);
    if (!fitting) return [];
    remaining -= fitting.tokenEstimate;
    return [fitting];
  });
}

/** As many keystones as fit, whole but for very long ones; no other piece makes sense in part. */
function cutKeystones(piece: BundlePiece, tokens: number): BundlePiece | undefined {
  if (piece.layer !== 'keystones' || tokens <= MIN_TOKENS_FOR_CUT_KEYSTONES) return undefined;
  const sections = piece.content.split(/\n(?=## )/);
  const kept = new Map<string, string>();
  let length = 0;
  for (const section of sections.toSorted((a, b) => weightOf(a) - weightOf(b))) {
    // One that is very long must not keep out all the others.
    const lines = section.split('\n').map((line) => fitText(line, LONG_KEYSTONE_LENGTH));
    const fitting = lines.filter((line) => {
      const end = length + line.length + 1;
      const isFitting = end <= tokens * 4;
      if (isFitting) length = end;
      return isFitting;
    });
    // A heading by itself tells nothing.
    if (fitting.length > 1) kept.set(section, `${fitting.join('\n')}\n`);
  }
  const text = sections.map((section) => kept.get(section) ?? '').join('');
  if (!text) return undefined;
  return {
    ...piece,
    content: text.trimEnd(),
    reason: `${piece.reason} (truncated to fit budget)`,
    tokenEstimate: estimateTokens(text),
  };
}

function weightOf(section: string): number {
  const weight = SECTIONS_BY_WEIGHT.findIndex((title) => section.startsWith(`## ${title}\n`));
  return weight < 0 ? SECTIONS_BY_WEIGHT.length : weight;
}
