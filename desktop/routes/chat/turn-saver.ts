import type { Request } from 'express';
import { textOf } from '#shared/values/unknown-values.js';
import type { ConversationTurn } from '../../memory/capture/turn-capture.js';
import type { RouteContext } from '../../server/route-context.js';
import { joinText } from '../../utils/models/chat/chat-messages.js';
import { isExternalAgentRequest, readProvenanceSource } from '../../utils/models/chat/provenance.js';

/** Saves finished turns as memories, each with its author. */
export function createTurnSaver({
  saveConversationTurn,
  debugLog,
}: Pick<RouteContext, 'saveConversationTurn' | 'debugLog'>) {
  /** The answer is out by then: nobody waits for this, and it never rejects. */
  return async function maybeSaveConversationTurn(req: Request, turn: ConversationTurn): Promise<void> {
    if (req.body?.noMemoryCapture) return;
    try {
      await saveConversationTurn({
        ...turn,
        // The canvas joins the newest message to those before it that nobody has answered, whoever wrote them.
        userMessage: textOf(req.body?.message) || turn.userMessage,
        // At a roundtable, later questions are about what each model has said, which the conversation does not hold.
        threadId: (req.body?.feature !== 'roundtable-fanout' && textOf(req.body?.threadId)) || undefined,
        run: textOf(req.body?.roundtableRun) || undefined,
        turnId: textOf(req.body?.roundtableTurn) || textOf(req.body?.turnId) || undefined,
        actor: turn.actor || findActor(req, turn.userMessage),
      });
    } catch {
      debugLog('[ConvCapture] turn not saved');
    }
  };

  /** Undefined when the user wrote the message. */
  function findActor(req: Request, userMessage: unknown): string | undefined {
    if (isExternalAgentRequest(req)) return 'external-mcp';
    const actor = readProvenanceSource(joinText(userMessage));
    if (actor) debugLog(`[ConvCapture] Provenance prefix detected on user message → actor=${actor}`);
    return actor;
  }
}
