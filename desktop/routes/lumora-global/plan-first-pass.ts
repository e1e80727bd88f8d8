import type { OverlayMessage } from '../../../src/shared/lumora-chat.js';
import { buildHarnessNote } from '../../utils/assistant/hallucination-detector/harness-note.js';
import { detectUserIntendsToolUse } from '../../utils/assistant/hallucination-detector/tool-intent.js';
import { supportsForcedToolUse } from '../../utils/models/chat/anthropic-helpers.js';
import { TOOL_REMINDER } from './guard-texts.js';
import type { MessageNotes } from './model-messages.js';

type FirstPass = { notes: MessageNotes; toolChoice: 'auto' | 'any' };

/** Where the user asks for an action, sees to it that the model takes it rather than tells of it. */
export function planFirstPass(
  { message, currentView, model }: { message: string; currentView?: string; model: string },
  messages: readonly OverlayMessage[],
): FirstPass {
  // "Thanks!" needs no tool, whatever went wrong before.
  if (!detectUserIntendsToolUse(message)) return { notes: {}, toolChoice: 'auto' };

  const canForce = supportsForcedToolUse(model);
  const lastReply = messages.findLast(({ role }) => role === 'assistant');
  if (lastReply?.role === 'assistant' && lastReply.hallucinationSuspected) {
    const before = buildHarnessNote(lastReply.hallucinationSignals ?? [], { enforced: canForce });
    return { notes: { before }, toolChoice: 'any' };
  }
  // Elsewhere tools write texts, and a forced call could make a change that nobody wanted.
  const isOnCanvas = currentView === 'flows';
  return {
    notes: isOnCanvas && canForce ? {} : { after: TOOL_REMINDER },
    toolChoice: isOnCanvas ? 'any' : 'auto',
  };
}
