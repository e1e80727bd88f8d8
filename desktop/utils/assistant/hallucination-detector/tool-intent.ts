import { ALL_TOOL_NAME_PATTERN } from './tool-names.js';
import { wordPattern } from './word-pattern.js';

type ToolIntentSignal =
  { type: 'explicit-tool-name'; tool: string } | { type: 'action-intent'; phrase: string };

type Intent = {
  /** "I would delete the note" asks for nothing. */
  notAfter?: string;
  verbs: string;
  /** May stand before the object. */
  fillers: string;
  objects: string;
};

const SUPPOSING = 'would|if';
const ASKING = 'would|if|could|should';

/** "Search everything we ever wrote about it in my notes": a few words may stand between verb and object. */
const SEARCH_INTENT = wordPattern(
  `(?<!(?:${ASKING})\\s)` +
    '(?:search|look (?:through|across|at|over|into)|check|recall|find|retrieve)\\b[^.?!\\n]{0,40}?\\b' +
    '(?:memory|memories|conversations?|chats?|history|keystones?|notes?|self[\\s-]?memory|global[\\s-]?chats?)\\b',
);

export const ACTION_INTENT_PATTERNS: readonly RegExp[] = [
  toPattern({
    notAfter: ASKING,
    verbs: 'remove|delete|wipe|drop|kill',
    fillers: 'the|that|this',
    objects: 'nodes?|orchestrator|response|note|decision|edge|connection|canvas|everything',
  }),
  toPattern({
    notAfter: SUPPOSING,
    verbs: 'clear|blank|empty',
    fillers: 'the|out the',
    objects: 'canvas|graph|board|workspace',
  }),
  toPattern({
    notAfter: SUPPOSING,
    verbs: 'add|create|make|spawn|drop|put',
    fillers: 'an?|the',
    objects: 'notes?|decision\\s*point|roundtable|orchestrator|input node',
  }),
  toPattern({
    notAfter: SUPPOSING,
    verbs: 'move|reposition|place|drag',
    fillers: 'the|that|this',
    objects: 'nodes?|orchestrator|response|note|decision',
  }),
  toPattern({
    notAfter: SUPPOSING,
    verbs: 'connect|wire|link|attach|join',
    fillers: 'the|those|these',
    objects: 'nodes?',
  }),
  toPattern({
    notAfter: SUPPOSING,
    verbs: 'list|show|display|enumerate',
    fillers: 'the|me|me the|all|all the',
    objects: 'nodes|orchestrators|responses',
  }),
  toPattern({ verbs: "what'?s? (?:on|in)", fillers: 'the|my', objects: 'canvas|graph|board' }),
  toPattern({
    notAfter: SUPPOSING,
    verbs: 'layout|tidy|organize|arrange|clean up',
    fillers: 'the',
    objects: 'canvas|graph|board|nodes',
  }),
  toPattern({ verbs: 'read|check|look at|see', fillers: 'the', objects: 'content|nodes?|orchestrator' }),
  SEARCH_INTENT,
  toPattern({
    notAfter: ASKING,
    verbs: 're-read|reread|read|review|proofread|fact-check|factcheck|verify|compare',
    fillers: 'the|this|that|my',
    objects: 'piece|draft|section|article|post|page|document|doc|chapter|essay|copy|outline|text|notebook',
  }),
  toPattern({
    notAfter: ASKING,
    verbs: 'do|run|start|launch|fire|kick\\s*off|spin\\s*up|try',
    fillers: 'another|an?|one more|the|some',
    objects: 'orchestrations?|orchestrators?',
  }),
];

/** Finds out whether a message asks for something that only a tool can do. */
export function detectUserIntendsToolUse(userText: string): { signals: ToolIntentSignal[] } | null {
  const text = userText.trim();
  const signals: ToolIntentSignal[] = [];
  const tool = ALL_TOOL_NAME_PATTERN.exec(text)?.[0];
  if (tool) signals.push({ type: 'explicit-tool-name', tool });
  for (const pattern of ACTION_INTENT_PATTERNS) {
    const phrase = pattern.exec(text)?.[0];
    if (phrase) signals.push({ type: 'action-intent', phrase });
  }
  return signals.length > 0 ? { signals } : null;
}

function toPattern({ notAfter, verbs, fillers, objects }: Intent): RegExp {
  const guard = notAfter ? `(?<!(?:${notAfter})\\s)` : '';
  return wordPattern(`${guard}(?:${verbs}) (?:(?:${fillers}) )?(?:${objects})\\b`);
}
