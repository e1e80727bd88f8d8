import { systemClock } from '#base/clock/clock.js';
import type { ModelProvider } from '#shared/models/catalog.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import type { Settings } from '../../settings/settings.js';
import type { ChatMessage } from '../../utils/models/chat/chat-messages.js';
import { type FittedTools, fitToolCount } from '../../utils/models/chat/fit-tool-count.js';
import { createLumoraIdentity } from '../../utils/models/chat/lumora-identity.js';
import { buildInspectionRequest, type InspectedCall } from '../../utils/models/chat/payload-inspection.js';
import { describeProviderFailure } from '../../utils/models/chat/provider-failure.js';
import type { ToolDefinition } from '../../utils/models/chat/tool-converters.js';
import { retryApiCall } from '../../utils/models/providers/retry-api-call.js';
import { type ApiUsage, logApiUsage } from '../../utils/models/usage-log/log-api-usage.js';
import type { UsageLog } from '../../utils/models/usage-log/usage-log.js';
import type { ChatLocalServices } from './local-services.js';
import { createTurnSaver } from './turn-saver.js';

/** What the chat routes take of the server. */
export type ChatContext = Pick<
  RouteContext,
  | 'debugLog'
  | 'memoryManager'
  | 'projectIndexUtils'
  | 'resolvedPaths'
  | 'getProfileDir'
  | 'getModelForProvider'
  | 'getOrchestratorModel'
  | 'createGlobalExecuteTool'
  | 'getAllAvailableTools'
  | 'filterContextualTools'
  | 'leaveOutIdleTools'
  | 'saveConversationTurn'
  | 'lastPayloadInspection'
  | 'providers'
  | 'generateWithLocalModel'
  | 'keptAnswers'
  | 'clock'
> &
  ChatLocalServices & {
    settingsManager: Pick<Settings, 'getSettings'>;
    usageLog: Pick<UsageLog, 'recordUsage'>;
  };

type ToolRequest = {
  /** With "none" the model gets none. */
  toolMode?: unknown;
  provider: ModelProvider;
  messages: ChatMessage[];
  projectId?: string;
  /** Where the canvas has sent them along. */
  bypassedNodes?: unknown;
};

/** What every chat route is given: the server's services, and the helpers that make all chat surfaces behave alike. */
export type ChatToolkit = ReturnType<typeof createChatToolkit>;

export function createChatToolkit(context: ChatContext) {
  const { debugLog, providers, usageLog, lastPayloadInspection, clock = systemClock } = context;

  /**
   * What a request offers its model: the tools that can do something there, as many as its provider takes. `narrow` may
   * leave out more. Asks every running MCP server, so a request does it once.
   */
  async function offerTools(
    request: ToolRequest,
    narrow: (tools: ToolDefinition[]) => Promise<ToolDefinition[]> = async (tools) => tools,
  ): Promise<FittedTools> {
    const { toolMode, projectId: currentProjectId, bypassedNodes } = request;
    if (toolMode === 'none') return { tools: [] };
    const tools = await narrow(await context.getAllAvailableTools(debugLog));
    return fitToolCount(await context.leaveOutIdleTools(tools, { currentProjectId, bypassedNodes }), request);
  }

  /**
   * An executor for one request. It never throws: a failed tool answers with an `error`. After `stop`, none waits for a yes.
   */
  function createToolExecutor(toolContext: JsonRecord, stop?: AbortSignal) {
    const { createGlobalExecuteTool, memoryManager, projectIndexUtils, resolvedPaths } = context;
    const execute = createGlobalExecuteTool(memoryManager, debugLog, projectIndexUtils, resolvedPaths, stop);
    return (name: string, args: JsonRecord): Promise<unknown> => execute(name, args, toolContext);
  }

  /** Shows the call in the payload inspector, in place of the one before. Goes right before the call itself. */
  function captureInspection(call: InspectedCall): void {
    lastPayloadInspection.request = buildInspectionRequest(call, clock.now());
    lastPayloadInspection.timestamp = clock.now();
  }

  /** Needs no waiting and never fails a request. */
  function recordUsageSafe(usage: ApiUsage): void {
    void logApiUsage(usageLog, debugLog, usage);
  }

  /** Waits out a provider's rate limit. */
  function retryApiCallWithLogging<T>(
    call: () => Promise<T>,
    maxRetries = 4,
    baseDelayMs = 1000,
  ): Promise<T> {
    return retryApiCall(call, maxRetries, baseDelayMs, debugLog, clock);
  }

  /** For the screen and for memory: says what went wrong, and never a key. */
  function describeFailure(error: unknown): string {
    return providers.scrubSecrets(describeProviderFailure(error));
  }

  return {
    ...context,
    offerTools,
    createToolExecutor,
    captureInspection,
    recordUsageSafe,
    retryApiCallWithLogging,
    describeFailure,
    assembleLumoraIdentity: createLumoraIdentity(context),
    maybeSaveConversationTurn: createTurnSaver(context),
  };
}
