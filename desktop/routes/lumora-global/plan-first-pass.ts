import type { OverlayMessage } from '#shared/lumora/lumora-chat.js';
import { buildHarnessNote } from '../../utils/assistant/hallucination-detector/harness-note.js';
import { detectUserIntendsToolUse } from '../../utils/assistant/hallucination-detector/tool-intent.js';
import { supportsForcedToolUse } from '../../utils/models/chat/anthropic-helpers.js';
import { TOOL_REMINDER } from './guard-texts.js';
import type { MessageNotes } from './model-messages.js';

type FirstPass = { notes: MessageNotes; toolChoice: 'auto' | 'any' };

/** Where the user asks for an action, sees to it that the model takes it rather than tells of it. */
export function planFirstPass(
  { message, model }: { message: string; model: string },
  messages: readonly OverlayMessage[],
): FirstPass {
  // "Thanks!" needs no tool, whatever went wrong before.
  if (!detectUserIntendsToolUse(message)) return { notes: {}, toolChoice: 'auto' };

  const lastReply = messages.findLast(({ role }) => role === 'assistant');
  if (lastReply?.role === 'assistant' && lastReply.hallucinationSuspected) {
    const before = buildHarnessNote(lastReply.hallucinationSignals ?? [], {
      enforced: supportsForcedToolUse(model),
    });
    return { notes: { before }, toolChoice: 'any' };
  }
  return { notes: { after: TOOL_REMINDER }, toolChoice: 'auto' };
}
