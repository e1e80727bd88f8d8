import type { HallucinationSignal } from '#shared/lumora/lumora-chat.js';
import { cutText } from '#shared/texts/cut-text.js';
import { toLine } from '#shared/texts/to-line.js';

type NoteOptions = {
  /** The provider itself makes the model begin with a tool. */
  enforced: boolean;
  /** The reply that was thrown away before the user saw it. Without one, the note is about the reply before. */
  draftSnippet?: string;
};

const MAX_SNIPPET_LENGTH = 240;

const ABOUT_DRAFT =
  'That draft is the only text at issue. The user never saw it, and it does not stand in the conversation that you see.';

const ABOUT_REPLY =
  'The user sees your real tool calls as cards in the chat. Whatever your previous response described without such a card was not real, and the user has noticed.';

const ABOUT_EARLIER_TURNS =
  'This concerns no earlier turn. A reply above that begins "(For the record, I executed …)" did make those calls, as its record says. Do not confess, apologise for or discuss past turns.';

const HOW_TO_GO_ON =
  'Pick whichever tool fits the question: your list holds what is available on this screen. Call it, and answer from what it really returns, not from how such answers usually read.';

const ENFORCED =
  'This request is configured with `tool_choice: "any"`: you have to call one of your tools before you respond. That is not optional, and a reply of text alone would be rejected. Begin with one that reads: one that changes something runs only when you call it again.';

const NOT_ENFORCED =
  'Call one of your tools before you reply. Do not answer from memory or from the conversation alone: the turn is checked again afterwards, and a reply of text alone would be flagged again.';

/**
 * Tells a model what was wrong with its reply. It goes before the user's message, for the model alone, and ends in the
 * line break between the two.
 */
export function buildHarnessNote(
  signals: readonly HallucinationSignal[],
  { enforced, draftSnippet }: NoteOptions,
): string {
  const evidence = signals.map(describe).join('; ');
  const fault =
    draftSnippet === undefined
      ? 'Your previous response claimed state or tool calls, but called no tool.'
      : 'A draft of this reply was thrown away unseen, because it claimed state or tool calls but called no tool.';
  return [
    '[Harness check — tool use is structurally required on this turn]',
    evidence ? `${fault}\nDetected: ${evidence}.` : fault,
    '',
    draftSnippet === undefined ? ABOUT_REPLY : `${quoteDraft(draftSnippet)} ${ABOUT_DRAFT}`,
    '',
    ABOUT_EARLIER_TURNS,
    '',
    `${enforced ? ENFORCED : NOT_ENFORCED} ${HOW_TO_GO_ON}`,
    '',
  ].join('\n');
}

function describe(signal: HallucinationSignal): string {
  switch (signal.type) {
    case 'fabricated-node-id':
      return `fabricated node ID(s): ${signal.matches.join(', ')}`;
    case 'tool-name-mention-without-call': {
      const { tools } = signal;
      return `mentioned ${tools.join(', ')} in prose but didn't call ${tools.length === 1 ? 'it' : 'them'}`;
    }
    case 'canvas-perception-claim':
      return `canvas-state claim: "${signal.match}"`;
    case 'silent-skip-with-intent':
      return 'silent skip — empty/near-empty response with no tool call when the user asked for an action';
    case 'tool-action-claim-without-call':
      return `claimed tool action in prose ("${signal.match}") without an actual tool call`;
    case 'thinking-seam-with-intent':
      return `narrated retrieval intent ("${signal.intent}") with a mid-response pause but no actual tool call`;
  }
}

function quoteDraft(draft: string): string {
  const snippet = cutText(toLine(draft), MAX_SNIPPET_LENGTH);
  return snippet
    ? `The discarded draft began: "${snippet}".`
    : 'The discarded draft was empty or near-empty.';
}
