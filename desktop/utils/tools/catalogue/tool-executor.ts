import type { DebugLog } from '#base/debug-log.js';
import { withoutContext, withoutTime } from '#shared/memory/spoken-text.js';
import { withLocalTimes } from '#shared/values/local-day.js';
import { errorMessage, type JsonRecord, textOf } from '#shared/values/unknown-values.js';
import type { MemoryManager } from '#store/memory-manager.js';
import { noteToolResult } from '#store/privacy/told-passages.js';
import { disabledExecutionResult, filterV1ToolNames } from '../../../config/v1-execution-policy.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { ProjectIndexUtils } from '../../canvas/projects/project-index-utils.js';
import { joinText } from '../../models/chat/chat-messages.js';
import type { ResolvedPaths } from '../../system/profiles/profile-storage.js';
import { createYesAsker } from '../consent/ask-first.js';
import { askToSend } from '../consent/ask-to-send.js';
import { joinQuestions } from '../consent/ask-to-tell-others.js';
import { joinTurn, noteOutsideTexts, noteRecalledTexts } from '../consent/outside-texts.js';
import { askToChange } from '../mcp-client/ask-to-change.js';
import type { ServerTool } from '../mcp-client/mcp-client.js';
import { isToolAllowed } from '../mcp-servers/consent-store.js';
import type { ToolCall, ToolServices } from './built-in-tool.js';
import { findBuiltInTool, listSources } from './built-in-tools.js';
import { createIdleToolFilter } from './idle-tools.js';

/**
 * Makes an executor of its own for each turn; the arguments are members of the route context. `stop` is aborted when the turn
 * goes no further: then its tools no longer wait for a yes.
 */
export type CreateGlobalExecuteTool = (
  memoryManager: MemoryManager,
  debugLog: DebugLog,
  projectIndexUtils: ProjectIndexUtils,
  resolvedPaths: ResolvedPaths,
  stop?: AbortSignal,
) => (name: string, args: JsonRecord, context?: JsonRecord) => Promise<unknown>;

type ExecutorServices = ToolServices & Pick<RouteContext, 'executeMcpTool' | 'userConsent'>;

/** `context` is read at each call, since some of its services come later. */
export function createToolExecutor(context: ExecutorServices) {
  const createGlobalExecuteTool: CreateGlobalExecuteTool = (
    memoryManager,
    debugLog,
    projectIndexUtils,
    resolvedPaths,
    stop,
  ) => {
    const findRefusal = createYesAsker(context.userConsent, stop);
    const runInTurn = joinTurn(listSources);

    async function runTool(name: string, args: JsonRecord, toolContext: JsonRecord): Promise<unknown> {
      const tool = findBuiltInTool(name);
      const { currentProjectId, currentGraphId, bypassedNodes, author } = toolContext;
      const userMessage = author
        ? undefined
        : withoutTime(withoutContext(joinText(toolContext.userMessage))) || undefined;
      if (!tool) {
        const askAboutCall = async (called: ServerTool, args: JsonRecord) => {
          const sending = await askToSend(called, args, { memoryManager, userMessage });
          const isAllowed = isToolAllowed(context.settingsManager.getSettings(), called);
          // The user reads once what it gets.
          return joinQuestions(sending, isAllowed ? null : askToChange(called, sending ? {} : args));
        };
        const call = { findRefusal, askAboutCall, signal: stop };
        const result = await context.executeMcpTool(name, args, debugLog, call);
        noteOutsideTexts(...listSources(name));
        return result ?? { error: `Unknown tool: ${name}` };
      }
      const call: ToolCall = {
        ...context,
        memoryManager,
        projectIndexUtils,
        debugLog,
        resolvedPaths,
        toolName: name,
        currentProjectId: textOf(currentProjectId) || undefined,
        conversationId: textOf(currentGraphId) || undefined,
        userMessage,
        bypassedNodes,
      };
      const refusal = await findRefusal(tool, args, call);
      if (refusal) return { error: refusal };
      const result = await tool.run(args, call);
      noteToolResult(result);
      if (tool.findSources) noteRecalledTexts(...tool.findSources(result));
      else noteOutsideTexts(...listSources(name, args));
      return result;
    }

    return async (name, args, toolContext) => {
      if (filterV1ToolNames([name]).length === 0) return disabledExecutionResult('reservedTool');
      try {
        return withLocalTimes(await runInTurn(() => runTool(name, args ?? {}, toolContext ?? {})));
      } catch (error) {
        return { error: withoutFolders(errorMessage(error), resolvedPaths) };
      }
    };
  };

  return { createGlobalExecuteTool, leaveOutIdleTools: createIdleToolFilter(context) };
}

/** The system's messages name full paths, and with them often the person who uses this machine. */
function withoutFolders(message: string, { projectsPath, memoryPath }: ResolvedPaths): string {
  return [projectsPath, memoryPath]
    .filter(Boolean)
    .reduce((text, path) => text.replaceAll(path, ''), message);
}
