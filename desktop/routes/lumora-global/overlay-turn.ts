import { systemClock } from '#base/clock/clock.js';
import { createWorkQueue } from '#base/files/work-queue.js';
import { withMessages } from '#shared/lumora/chat-exchanges.js';
import { UNNAMED_CHAT } from '#shared/lumora/derive-title.js';
import {
  type OverlayConversation,
  type OverlayStreamEvent,
  withoutFailedTry,
} from '#shared/lumora/lumora-chat.js';
import { FAMILY_NAMES, type ModelProvider } from '#shared/models/catalog.js';
import { findAnswerer } from '#shared/models/serving-model.js';
import { textOf } from '#shared/values/unknown-values.js';
import { watchDeletion } from '../../memory/watch-deletion.js';
import type { RouteContext } from '../../server/route-context.js';
import type { Settings } from '../../settings/settings.js';
import { createTurnMemory } from '../../utils/assistant/lumora-conversations/remember-turn.js';
import { detectProvider } from '../../utils/assistant/lumora-streaming/detect-provider.js';
import {
  listLumoraLocalTools,
  selectLocalModelTools,
} from '../../utils/assistant/lumora-streaming/local-model-tools.js';
import type {
  StreamTurnOptions,
  StreamTurnResult,
} from '../../utils/assistant/lumora-streaming/turn-types.js';
import { logApiUsage } from '../../utils/models/usage-log/log-api-usage.js';
import type { UsageLog } from '../../utils/models/usage-log/usage-log.js';
import { type Pass, playGuarded } from './answer-guards.js';
import type { CanvasChanges } from './canvas-changes.js';
import { findFirstView } from './model-messages.js';
import { createSystemPrompt, describeView } from './prompt/system-prompt.js';
import { createTurnRecord } from './turn-record.js';
import { type TurnRequest, toUserMessage } from './turn-request.js';

export type TurnContext = Pick<
  RouteContext,
  | 'clock'
  | 'createGlobalExecuteTool'
  | 'debugLog'
  | 'getKeystoneBaseDir'
  | 'getOrchestratorModel'
  | 'keystoneIndexUtils'
  | 'leaveOutIdleTools'
  | 'lumoraConversations'
  | 'lumoraTools'
  | 'memoryManager'
  | 'projectIndexUtils'
  | 'resolvedPaths'
  | 'streamLumoraTurn'
> & { settingsManager: Pick<Settings, 'getSettings'>; usageLog: Pick<UsageLog, 'recordUsage'> };

type TurnChannel = {
  /** The program that writes in the user's place, if one does. */
  author?: string;
  write(event: OverlayStreamEvent): void;
  /** Aborted when the panel stops the turn or is gone. */
  signal: AbortSignal;
};

type ChosenModel = { model: string; provider: ModelProvider };

type Turn = TurnRequest &
  TurnChannel &
  ChosenModel & {
    executeToolIn(conversationId: string): StreamTurnOptions['executeTool'];
  };

const ROUTE = '/api/lumora-global/stream';

/** Its pages are listed on every screen, and changed there. */
const FOUND_FROM_ANYWHERE = 'notebook';

const SAVE_FAILURE =
  'This conversation could not be saved on your disk. Is there space left? Kestrelbay tries again as long as it runs.';

/** One message of the user and the assistant's reply, from the conversation's file and back into it. */
export function createTurnPlayer(context: TurnContext, canvasChanges: Pick<CanvasChanges, 'changeCanvas'>) {
  const { settingsManager, lumoraConversations, lumoraTools, debugLog, clock = systemClock } = context;
  const buildSystemPrompt = createSystemPrompt(context);
  const saveGlobalChatTurnToMemory = createTurnMemory(context);
  /** Two turns at once would each save the conversation without what the other added. */
  const turns = createWorkQueue();

  /** Rejects when nothing could begin, or something unforeseen has ended the turn. */
  return async function playTurn(request: TurnRequest, channel: TurnChannel): Promise<void> {
    // The executor takes this moment for the one at which the user has spoken, so it cannot wait for its turn.
    const turn = {
      ...request,
      ...channel,
      ...chooseModel(),
      executeToolIn: createExecutor(request, channel),
    };
    const stored = await lumoraConversations.readConversation(request.conversationId);
    const fresh = lumoraConversations.startConversation(request.currentView);
    const { id } = stored ?? fresh;
    const { deleted, stopWatching } = watchDeletion(context.memoryManager, id);
    const signal = AbortSignal.any([turn.signal, deleted]);
    const play = async () => {
      if (deleted.aborted) throw new Error('This conversation was deleted');
      // Read anew: the turn before this one has added to it.
      const current = stored && (await lumoraConversations.readConversation(id));
      await answer({ ...turn, signal }, current ?? fresh, current === null);
    };
    await turns.run(id, play).finally(stopWatching);
  };

  /** Throws when nobody knows whose model it is. */
  function chooseModel(): ChosenModel {
    const model = context.getOrchestratorModel();
    const provider = detectProvider(model);
    if (provider !== 'unknown') return { model, provider };
    throw new Error(
      `Lumora is set to "${model}", which isn't a recognized model. Pick a ${FAMILY_NAMES}, or local model in the Lumora bar.`,
    );
  }

  async function answer(turn: Turn, stored: OverlayConversation, isNew: boolean): Promise<void> {
    const { message, currentView, attachedImage, model, provider, signal, write } = turn;
    const userMessage = toUserMessage(turn, new Date(clock.now()).toISOString());
    const conversation = {
      ...withMessages(stored, [...withoutFailedTry(stored.messages, message), userMessage]),
      viewsVisited: [...new Set([...stored.viewsVisited, ...(currentView ? [currentView] : [])])],
    };
    const { id: conversationId } = conversation;
    const record = createTurnRecord({
      conversations: lumoraConversations,
      conversation,
      question: userMessage,
      isNew,
      reply: { viewAtTime: currentView ?? null, model, provider },
      clock,
      onSaveFailure: () => write({ type: 'error', error: SAVE_FAILURE }),
    });
    write({ type: 'start', provider, model, conversationId, askedAt: userMessage.timestamp });
    await record.save();

    const options = await prepareModel(turn, conversation);
    await playGuarded({
      record,
      message,
      model,
      hasAttachedImage: Boolean(attachedImage),
      describeView: (view) => describeView({ currentView: view, tools: options.tools }).join('\n'),
      signal,
      write,
      async playPass(pass) {
        const played = await playPass(options, pass);
        record.mark({ model: findAnswerer(model, played.model) });
        return played;
      },
    });
    if (signal.aborted && !record.isNotice()) record.mark({ stopped: true });
    const reply = await record.finish();
    const title = record.conversation().title ?? UNNAMED_CHAT;
    // Nobody waits for this: the answer is there.
    if (reply?.content.trim())
      void saveGlobalChatTurnToMemory({ id: conversationId, title }, userMessage, reply, turn.author);
    const { truncated, unfinished, leftOutCount } = reply ?? {};
    const answeredBy = reply?.model ?? model;
    write({
      type: 'end',
      conversationId,
      title,
      model: answeredBy,
      provider,
      truncated,
      unfinished,
      leftOutCount,
    });
  }

  async function prepareModel(turn: Turn, conversation: OverlayConversation) {
    const { currentView, currentProjectId, viewContext, attachedImage, model, signal, write } = turn;
    const { tools, localToolNames } = await listTools(turn, conversation);
    return {
      model,
      systemPrompt: await buildSystemPrompt({ currentView: findFirstView(conversation.messages), tools }),
      attachedImage,
      tools,
      localToolNames,
      signal,
      // Her own tools decide which of the others she may use.
      executeTool: turn.executeToolIn(conversation.id),
      onSpecialTool: lumoraTools.createSpecialTools({
        currentView,
        viewContext,
        currentProjectId,
        conversation,
        signal,
        writeEvent: write,
        changeCanvas: (change) =>
          canvasChanges.changeCanvas(change, { graphId: textOf(viewContext.graphId) || undefined, write }),
      }),
    };
  }

  async function listTools(
    { currentView, currentProjectId, provider }: Turn,
    { viewsVisited }: OverlayConversation,
  ): Promise<Pick<StreamTurnOptions, 'tools' | 'localToolNames'>> {
    const isLocal = provider === 'local';
    // Most who ask come back after the provider has forgotten the list, and pay for all of it. Those of a screen that the
    // conversation has left stay: it may go on about what lies there, and a changed list costs all that follows it.
    const views = isLocal ? [currentView] : [FOUND_FROM_ANYWHERE, ...viewsVisited];
    const all = lumoraTools.getLumoraTools(...views);
    const tools = await context.leaveOutIdleTools(all, { currentProjectId });
    if (!isLocal) return { tools };
    const everywhere = lumoraTools.getLumoraTools().map(({ name }) => name);
    const localToolNames = listLumoraLocalTools(
      settingsManager.getSettings().localModelTools,
      all.map(({ name }) => name).filter((name) => !everywhere.includes(name)),
    );
    // The prompt is to speak of no tool that a local model will not get.
    return { tools: selectLocalModelTools(tools, localToolNames), localToolNames };
  }

  function createExecutor({ currentProjectId }: TurnRequest, { author }: TurnChannel): Turn['executeToolIn'] {
    const { createGlobalExecuteTool, memoryManager, projectIndexUtils, resolvedPaths } = context;
    const execute = createGlobalExecuteTool(memoryManager, debugLog, projectIndexUtils, resolvedPaths);
    return (conversationId) => (name, args) =>
      execute(name, args, { currentProjectId, currentGraphId: conversationId, author });
  }

  async function playPass(
    options: Omit<StreamTurnOptions, 'messages' | 'toolChoice' | 'writeEvent'>,
    { messages, toolChoice, feature, take }: Pass,
  ): Promise<StreamTurnResult> {
    const account = { route: ROUTE, feature, projectId: null };
    const pass = await context.streamLumoraTurn({
      ...options,
      account,
      messages,
      toolChoice,
      writeEvent: take,
    });
    const { provider, contextVariant, spentByCall } = pass;
    for (const { model = pass.model, ...usage } of spentByCall) {
      const call = { ...account, provider, model, usage, contextVariant };
      void logApiUsage(context.usageLog, debugLog, call);
    }
    return pass;
  }
}
