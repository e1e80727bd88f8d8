import { Router } from 'express';
import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { SILENT_ANSWER } from '#shared/chat/silent-answer.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import {
  findLastUserContent,
  joinSystemTexts,
  prependSystemText,
  readChatMessages,
  readTextField,
  withoutSystemMessages,
} from '../../../utils/models/chat/chat-messages.js';
import { findMessageAuthor } from '../../../utils/models/chat/provenance.js';
import { buildSystemAnchor } from '../../../utils/models/chat/system-anchor.js';
import type { ChatToolkit } from '../chat-toolkit.js';
import { findVisionServer, readImagesAsText, streamVisionAnswer, type VisionTurn } from '../local-images.js';
import { chooseLocalTools, guardTools, loadLocalModel, NO_LOCAL_MODEL, toDoneEvent } from '../local-model.js';
import { refuseTools } from './request-tools.js';

const ROUTE = '/local-chat/stream';

type LocalTurn = VisionTurn & {
  /** True once the vision server has sent anything of its answer. */
  hasBegun: boolean;
};

/** A model on this machine answers, piece by piece. It stops when its caller leaves. */
export function createLocalStreamRoute(chat: ChatToolkit) {
  return Router().post(ROUTE, async (req, res) => {
    const stream = chat.keptAnswers.startAnswer(req, res);
    const body: JsonRecord = req.body ?? {};
    const messages = readChatMessages(body.messages);
    const userMessage = findLastUserContent(messages);
    const projectId = readTextField(body.currentProjectId);
    let text = '';
    let hasActed = false;
    let turn: LocalTurn | undefined;
    function write(event: ChatStreamEvent): void {
      if (event.type === 'assistantText') text += event.text;
      hasActed ||= event.type === 'tool-start';
      if (event.type !== 'done') stream.write(event);
      // Also where the caller only left: who comes back must not take the half for the whole.
      else if (stream.signal.aborted) stream.write({ type: 'done', result: { text, stopped: true } });
      else stream.write(hasActed || text.trim() ? event : { type: 'error', error: SILENT_ANSWER });
    }

    try {
      const { signal } = stream;
      const executeTool = chat.createToolExecutor(
        {
          currentProjectId: projectId,
          currentGraphId: body.currentGraphId,
          userMessage,
          author: findMessageAuthor(req, userMessage),
        },
        signal,
      );
      turn = await prepareTurn(chat, body, { messages, projectId, executeTool, write, signal });
      if (!(await answerWithVision(chat, turn))) await answerWithText(chat, turn);
    } catch (error) {
      write(stream.signal.aborted ? { type: 'done' } : { type: 'error', error: chat.describeFailure(error) });
    }
    stream.end();

    void chat.maybeSaveConversationTurn(req, {
      userMessage,
      assistantMessage: text,
      isStopped: stream.signal.aborted || undefined,
      isBrokenOff: stream.hasFailed() || undefined,
      provider: 'local',
      model: turn?.filename || 'local',
      projectId,
      currentGraphId: readTextField(body.currentGraphId),
      actor: req.kestrelbayActor,
    });
  });
}

async function prepareTurn(
  chat: ChatToolkit,
  { model, toolMode }: JsonRecord,
  request: Pick<LocalTurn, 'messages' | 'executeTool' | 'write' | 'signal'> & { projectId?: string },
): Promise<LocalTurn> {
  const { projectId, messages, executeTool, write, signal } = request;
  const requested = readTextField(model) ?? chat.settingsManager.getSettings().lumoraLocalBaseModel.trim();
  const filename = await chooseModel(chat, requested, messages);
  const offer = await chat.offerTools({ toolMode, provider: 'local', messages, projectId });
  const tools = chooseLocalTools(chat, offer.tools);
  const isOffered = (name: string) => tools.some((tool) => tool.name === name);
  const prompt = prependSystemText(messages, buildSystemAnchor(tools));
  return {
    filename,
    system: joinSystemTexts(prompt),
    messages: withoutSystemMessages(prompt),
    tools,
    executeTool: refuseTools(executeTool, (name) => !isOffered(name)),
    writeEvent: (event) => write(event as ChatStreamEvent),
    write,
    signal,
    hasBegun: false,
  };
}

/** The model that really answers, which need not be the one that was asked for. */
async function chooseModel(
  chat: ChatToolkit,
  requested: string,
  messages: LocalTurn['messages'],
): Promise<string> {
  // There is rarely memory for a second copy of what the vision server has loaded.
  const server = findVisionServer(chat, { filename: requested, messages });
  if (server?.getActive()?.filename === requested) return requested;
  const filename = await loadLocalModel(chat, requested);
  if (filename === null) throw new Error(NO_LOCAL_MODEL);
  return filename;
}

/** False when the turn has no pictures, or nobody can see them. */
async function answerWithVision(chat: ChatToolkit, turn: LocalTurn): Promise<boolean> {
  const server = findVisionServer(chat, turn);
  if (!server) return false;
  try {
    const started = await server.ensureStarted({ filename: turn.filename });
    if ('disabled' in started) return false;
    account(chat, turn, 'local-chat-vision', turn.messages);
    const answer = await streamVisionAnswer(
      chat,
      { ...turn, writeEvent: (event) => translate(turn, event) },
      started,
    );
    turn.write(toDoneEvent(answer));
    return true;
  } catch (error) {
    // Another model would say everything again, and run the same tools a second time.
    if (turn.hasBegun || turn.signal.aborted) throw error;
    turn.write({ type: 'vision-status', engine: 'fallback', error: chat.describeFailure(error) });
    // The vision server has taken its place.
    await loadLocalModel(chat, turn.filename);
    return false;
  }
}

/** The engine plays the whole turn, and writes its events to the last. */
async function answerWithText(chat: ChatToolkit, turn: LocalTurn): Promise<void> {
  const { filename, system, tools, executeTool, writeEvent, write, signal } = turn;
  const prompt = [{ role: 'system', content: system }, ...turn.messages];
  const messages = await readImagesAsText(chat, prompt, write);
  account(chat, turn, 'local-chat', messages);
  const execute = guardTools(executeTool);
  await chat.localInference?.chatStream(messages, tools, execute, writeEvent, signal, filename);
}

/** Shows the call in the payload inspector, and in the ledger, though it costs nothing. */
function account(
  chat: ChatToolkit,
  { filename: model, tools }: LocalTurn,
  feature: string,
  messages: LocalTurn['messages'],
): void {
  chat.captureInspection({ provider: 'local', model, route: ROUTE, streaming: true, tools, messages });
  chat.recordUsageSafe({ provider: 'local', model, route: ROUTE, feature, response: {} });
}

/** The vision server's client writes for a surface that shows each letter and thought. */
function translate(turn: LocalTurn, event: JsonRecord): void {
  if (event.type === 'thinking-delta') return;
  turn.hasBegun = true;
  if (event.type === 'delta') turn.write({ type: 'assistantText', text: String(event.text ?? '') });
  else turn.writeEvent(event);
}
