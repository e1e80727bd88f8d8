/*
 * Answers a chat request with one JSON reply once the whole turn is over. It checks the body,
 * settles on a model, prepares the request and lets runChatTurn fill a record, from which the
 * reply is made. The record exists before the model is settled, so that a missing key is reported
 * in the same form as a finished turn. A turn that did not fail is handed over for saving after
 * the reply.
 */
import { Router } from 'express';
import type { ProviderChatReply } from '#shared/chat/chat-reply.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { findLastUserContent, readTextField } from '../../../utils/models/chat/chat-messages.js';
import { findAnsweringModel } from '../../../utils/models/model-policy/model-choosers.js';
import { withUsableKey } from '../../../utils/models/model-policy/resolve-model.js';
import { Refusal } from '../../../utils/system/http/refusal.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { prepareChatRequest } from './chat-request.js';
import { runChatTurn } from './chat-turn.js';
import { describeMissingKey, isSetUpFor } from './providers/provider-round.js';
import { createTurnRecord } from './turn-record.js';

const NO_KEY_TEXT = `I'm running in packaged mode! To enable full AI functionality, please configure your API keys in the Settings tab.

Project paths and embedded functionality are working correctly. Once you add your OpenAI, Anthropic, or Google API key, I'll be able to provide full AI assistance.`;

/** A whole turn with tools in one answer: for Lumora on the canvas, and for features that need a model's answer. */
export function createMultiTurnRoute(chat: ChatToolkit) {
  return Router().post('/chat', async (req, res) => {
    const body: JsonRecord = req.body ?? {};
    if (!Array.isArray(body.messages)) throw new Refusal(400, 'messages array required');

    const record = createTurnRecord();
    const namedModel = readTextField(body.model);
    const chosenModel = namedModel ?? chat.getOrchestratorModel();
    // A missing key is no Refusal: it goes back as a failure in the record, and the request ends
    // before anything is prepared or saved.
    if (!isSetUpFor(chat, chosenModel)) {
      record.addFailure(describeMissingKey(chosenModel), NO_KEY_TEXT);
      res.json(record.toReply());
      return;
    }

    const settings = chat.settingsManager.getSettings();
    const answeringModel = findAnsweringModel(chosenModel, settings);
    // The default may be of a provider for which this user has no key.
    const model = chat.providers.findServing(
      namedModel ? answeringModel : withUsableKey(answeringModel, settings),
    );
    const request = await prepareChatRequest(chat, req, model);
    const { messages, tools, projectId, graphId } = request;
    chat.captureInspection({ provider: 'lumora', model, route: '/chat', tools, messages });
    const leaving = new AbortController();
    // Registered before the turn starts, so that a client leaving during the first round is
    // noticed too. The event also follows a reply that was sent in full, but by then the turn is
    // over and the abort has no round left to end.
    res.on('close', () => leaving.abort());
    await runChatTurn(chat, { ...request, leaving: leaving.signal }, record);
    const reply = { ...record.toReply(model), notice: request.toolNotice };
    res.json(reply);

    // Remembered, an error message would pass for something that the model had said.
    if (reply.failed) return;
    // Not awaited, as the reply is already out and the handler has nothing left to do with the
    // outcome.
    void chat.maybeSaveConversationTurn(req, {
      userMessage: findLastUserContent(messages),
      assistantMessage: joinAssistantTexts(reply),
      provider: reply.context.provider ?? 'unknown',
      model: reply.context.model,
      projectId,
      currentGraphId: graphId,
      actor: req.kestrelbayActor,
    });
  });
}

/**
 * Tool calls and prompts to continue are left out. The turns assistantText "A", toolCall,
 * assistantText "B" give "A" and "B" on two lines, and a reply without texts gives an empty
 * string.
 */
function joinAssistantTexts({ processedTurns }: ProviderChatReply): string {
  return processedTurns.flatMap((turn) => (turn.type === 'assistantText' ? [turn.content] : [])).join('\n');
}
