import { Router } from 'express';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { type CloudProvider, MAKERS } from '#shared/models/catalog.js';
import { findLastUserContent } from '../../../utils/models/chat/chat-messages.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { readProviderRequest } from './provider-request.js';
import { PROVIDER_ROUTES } from './provider-routes.js';
import { listRequestTools } from './request-tools.js';
import type { StreamTurn } from './stream-turn.js';

/**
 * One turn with a provider's model, event by event. It goes on without its caller: what the tools do and what the model
 * says is to be remembered all the same.
 */
export function createProviderStreamRoute(
  chat: ChatToolkit,
  provider: CloudProvider,
  separator: string,
  answer: (turn: StreamTurn) => Promise<void>,
) {
  const path = `${PROVIDER_ROUTES[provider].path}/stream`;
  return Router().post(path, async (req, res) => {
    const stream = chat.keptAnswers.startAnswer(req, res);
    const write = (event: ChatStreamEvent) => stream.write(event);
    const startMs = Date.now();
    let turn: StreamTurn | undefined;
    try {
      if (!chat.providers.hasKey(provider)) {
        throw new Error(`${MAKERS[provider]} API key required`);
      }
      const model = chat.getModelForProvider(provider);
      const { wantsPieces, stop } = stream;
      const request = readProviderRequest(chat, req, { provider, model, path, stop });
      const { tools, toolNotice } = await listRequestTools(chat, request);
      write({ type: 'start', provider, model });
      turn = { ...request, tools, write, wantsPieces, stop, separator, finalText: '', answeredBy: model };
      await answer(turn);
      if (toolNotice) write({ type: 'assistantText', text: toolNotice, notice: true });
      close(turn);
    } catch (error) {
      if (turn && stream.stop.aborted) close(turn);
      else write({ type: 'error', error: chat.describeFailure(error) });
    }
    stream.end();

    function close({ answeredBy: model, finalText: text, ending }: StreamTurn): void {
      const stopped = stream.stop.aborted || undefined;
      const result = { model, provider, text, latencyMs: Date.now() - startMs, ...ending, stopped };
      write({ type: 'done', result });
    }

    if (!turn) return;
    void chat.maybeSaveConversationTurn(req, {
      userMessage: findLastUserContent(turn.messages),
      assistantMessage: turn.finalText,
      isStopped: stream.stop.aborted || undefined,
      isBrokenOff: stream.hasFailed() || undefined,
      provider,
      model: turn.answeredBy,
      projectId: turn.account.projectId,
      currentGraphId: turn.graphId,
      actor: req.kestrelbayActor,
    });
  });
}
