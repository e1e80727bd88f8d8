import type { HallucinationSignal } from '#shared/lumora/lumora-chat.js';
import {
  MINTED_ID_PATTERN,
  NODE_ID_PATTERN,
  OWN_ACTION_CLAIM_PATTERNS,
  PERCEPTION_PATTERNS,
  PERIOD_GLUE_PATTERN,
  RETRIEVAL_INTENT_PATTERN,
  SUCCESS_CLAIM_PATTERN,
  stripCodeSpans,
  stripQuotations,
  TOOL_ACTION_CLAIM_PATTERNS,
} from './reply-patterns.js';
import type { RequestKind } from './request-kind.js';
import { detectUserIntendsToolUse } from './tool-intent.js';
import { ALL_TOOL_NAME_PATTERN } from './tool-names.js';

type ReplyFacts = {
  /** A picture came with the user's message: the reply may speak of the screenshot. */
  hasAttachedImage?: boolean;
  request?: RequestKind;
  /** How often the model began to speak anew. */
  textSeams?: number;
};

/** The silent reply to "delete the note" is shorter than this. */
export const MIN_ANSWER_LENGTH = 50;

const MAX_LISTED_IDS = 5;

/**
 * Finds out whether a reply tells of tool use that never took place. Without the user's message, a short reply is not
 * held to be one that skips what was asked for.
 */
export function detectHallucinationPatterns(
  assistantText: string,
  toolCalls: readonly unknown[],
  userMessage = '',
  { hasAttachedImage = false, request = 'action', textSeams = 0 }: ReplyFacts = {},
): { signals: HallucinationSignal[] } | null {
  if (toolCalls.length > 0) return null;
  const own = stripQuotations(assistantText);
  const isAboutThings = request === 'action';
  const signals = [
    findSilentSkip(assistantText.trim(), userMessage),
    findNodeIds(assistantText),
    ...(isAboutThings ? [findToolNames(assistantText, hasAttachedImage), findPerception(own)] : []),
    ...(request === 'text' ? [] : [findActionClaim(own, isAboutThings)]),
    ...(isAboutThings ? [findBrokenOffIntent(stripCodeSpans(own), textSeams)] : []),
  ].filter((signal) => signal !== undefined);
  return signals.length > 0 ? { signals } : null;
}

function findSilentSkip(reply: string, userMessage: string): HallucinationSignal | undefined {
  // Who asks back skips nothing.
  if (reply.length >= MIN_ANSWER_LENGTH || /[?？؟]$/.test(reply)) return undefined;
  const intent = detectUserIntendsToolUse(userMessage);
  return (
    intent?.signals && {
      type: 'silent-skip-with-intent',
      textLength: reply.length,
      userIntentTypes: intent.signals.map(({ type }) => type),
    }
  );
}

function findNodeIds(reply: string): HallucinationSignal | undefined {
  const ids = findAll(NODE_ID_PATTERN, reply).map((id) => id.toLowerCase());
  if (!ids.some((id) => MINTED_ID_PATTERN.test(id))) return undefined;
  return {
    type: 'fabricated-node-id',
    matches: [...new Set(ids)].slice(0, MAX_LISTED_IDS),
    count: ids.length,
  };
}

function findToolNames(reply: string, hasAttachedImage: boolean): HallucinationSignal | undefined {
  const names = new Set(findAll(ALL_TOOL_NAME_PATTERN, reply));
  if (hasAttachedImage) names.delete('screenshot_current_view');
  return names.size > 0 ? { type: 'tool-name-mention-without-call', tools: [...names] } : undefined;
}

function findPerception(reply: string): HallucinationSignal | undefined {
  const match = findFirst(PERCEPTION_PATTERNS, reply);
  return match ? { type: 'canvas-perception-claim', match } : undefined;
}

function findActionClaim(own: string, isAboutThings: boolean): HallucinationSignal | undefined {
  const match =
    findFirst(OWN_ACTION_CLAIM_PATTERNS, own) ??
    (isAboutThings
      ? (findFirst(TOOL_ACTION_CLAIM_PATTERNS, own) ?? SUCCESS_CLAIM_PATTERN.exec(stripCodeSpans(own))?.[0])
      : undefined);
  return match ? { type: 'tool-action-claim-without-call', match } : undefined;
}

/** "Let me check the draft.", a pause, and then an answer as if it had been checked. */
function findBrokenOffIntent(prose: string, textSeams: number): HallucinationSignal | undefined {
  const intent = RETRIEVAL_INTENT_PATTERN.exec(prose)?.[0];
  if (!intent) return undefined;
  const type = 'thinking-seam-with-intent';
  if (textSeams > 0) return { type, seams: textSeams, seamSource: 'stream-blocks', intent };
  const seams = findAll(PERIOD_GLUE_PATTERN, prose).length;
  return seams > 0 ? { type, seams, seamSource: 'period-glue', intent } : undefined;
}

function findAll({ source, flags }: RegExp, text: string): string[] {
  return text.match(new RegExp(source, `${flags}g`)) ?? [];
}

function findFirst(patterns: readonly RegExp[], text: string): string | undefined {
  for (const pattern of patterns) {
    const match = pattern.exec(text)?.[0];
    if (match) return match;
  }
  return undefined;
}
