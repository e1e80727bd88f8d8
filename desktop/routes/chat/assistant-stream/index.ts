import { Router } from 'express';
import { findCloudProvider } from '#shared/models/catalog.js';
import { findLastUserContent } from '../../../utils/models/chat/chat-messages.js';
import { isLocalModelId } from '../../../utils/models/model-id/model-id.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { prepareTurn } from './assistant-turn.js';
import { runCloudTurn } from './cloud-turn.js';
import { runLocalTurn } from './local-turn.js';

/** The model that the user prefers answers as Lumora, with all tools, event by event. */
export function createAssistantStreamRoute(chat: ChatToolkit) {
  return Router().all('/chat/stream', async (req, res) => {
    const stream = chat.keptAnswers.startAnswer(req, res);
    try {
      const turn = await prepareTurn(chat, req, stream);
      const { model, messages, projectId, graphId } = turn;
      const isLocal = isLocalModelId(model);
      const assistantMessage = await (isLocal ? runLocalTurn : runCloudTurn)(chat, turn);
      // A model on this computer stops when its caller leaves.
      const end = isLocal ? stream.signal : stream.stop;
      void chat.maybeSaveConversationTurn(req, {
        userMessage: findLastUserContent(messages),
        assistantMessage,
        isStopped: end.aborted || undefined,
        isBrokenOff: stream.hasFailed() || undefined,
        provider: findGenus(model),
        model: turn.answeredBy ?? model,
        projectId,
        currentGraphId: graphId,
        actor: req.kestrelbayActor,
      });
    } catch (error) {
      stream.write({ type: 'error', error: chat.describeFailure(error) });
    }
    stream.end();
  });
}

/** The family of models that the turn is remembered under. */
function findGenus(model: string): string {
  return findCloudProvider(model) ?? (isLocalModelId(model) ? 'local' : 'lumora');
}
