import type { BuilderEvent } from '#shared/graph/ai-builders.js';
import { errorMessage, ownValue } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import { hasFailed } from '../../models/chat/tool-failure.js';
import type { ProposedToolCall, RoundMessage, ToolResult } from '../../models/model-rounds/model-round.js';
import { explainEnding, explainSilence } from '../../models/model-rounds/read-answer.js';
import { playToolLoop } from '../../models/tool-loop/tool-loop.js';
import { logApiUsage } from '../../models/usage-log/log-api-usage.js';
import { BUILDER_MODEL, type Builder, type BuilderTask } from './builder.js';
import { toBuilderMessages } from './builder-conversation.js';

export type BuilderServices = Pick<
  RouteContext,
  | 'debugLog'
  | 'createGlobalExecuteTool'
  | 'memoryManager'
  | 'projectIndexUtils'
  | 'resolvedPaths'
  | 'providers'
  | 'usageLog'
>;

type TurnRequest = {
  turns: unknown[];
  message: string;
  /** Keeps what the model says. */
  saveText(text: string): Promise<void>;
  /** Throws once the user has deleted the chat. */
  requireChat(): Promise<unknown>;
  write(event: BuilderEvent): void;
  signal: AbortSignal;
};

const CUT_CALL =
  'This call was not made: your answer reached its output limit in the middle of it. Write less at a time, for example a shorter file.';

/** Lets the builder's model work on one message until it has nothing more to do. */
export async function playBuilderTurn(
  builder: Builder,
  { turns, message, saveText, requireChat, write, signal }: TurnRequest,
  services: BuilderServices,
): Promise<void> {
  const { debugLog, providers, usageLog } = services;
  const task = await builder.prepare(turns);
  const runTool = createToolRunner(task, services, signal);
  const startedAtMs = performance.now();
  const messages: RoundMessage[] = [...toBuilderMessages(turns, builder), { role: 'user', content: message }];
  let lastText = '';
  let answeredBy = BUILDER_MODEL;
  let hasActed = false;

  async function askModel(mayCallTools: boolean) {
    const answer = await providers.playRound('anthropic', {
      model: BUILDER_MODEL,
      system: task.system,
      messages,
      tools: task.tools,
      toolChoice: mayCallTools ? undefined : 'none',
      maxTokens: builder.maxOutputTokens,
      account: builder.usage,
      signal,
    });
    const { model, contextVariant, usage, toolCalls: calls } = answer;
    answeredBy = model;
    void logApiUsage(usageLog, debugLog, {
      ...builder.usage,
      ...{ provider: 'anthropic', model, contextVariant, usage },
    });

    const text = answer.texts.find((piece) => piece.trim());
    if (text) {
      lastText = text;
      write({ type: 'assistantText', text });
      await saveText(text);
    }
    const problem = explainEnding(answer);
    if (problem) throw new Error(problem);
    // What it has built needs no words.
    explainSilence(answer, { hasSpoken: hasActed || lastText !== '', hasActed });
    return { answer, calls };
  }

  async function runCall(call: ProposedToolCall, id: string): Promise<ToolResult> {
    // What was built may be gone with it, and a new file would bring that back.
    await requireChat();
    const tool = { id, name: call.name };
    hasActed = true;
    write({ type: 'tool-start', tool: { ...tool, args: call.arguments } });
    try {
      const result = (await runTool(call)) ?? null;
      write({ type: 'tool-result', tool, status: 'success', result });
      return { call, result, isError: hasFailed(result) };
    } catch (error) {
      const result = { error: errorMessage(error) };
      write({ type: 'tool-result', tool, status: 'error', result });
      return { call, result, isError: true };
    }
  }

  const end = await playToolLoop({
    askModel,
    tellModel: (round) => void messages.push(round),
    runCall,
    refuseCall({ id, call: { name, arguments: args }, action }) {
      // That the model repeats itself is nothing to the user.
      if (action !== 'argsError') return undefined;
      const result = { error: CUT_CALL };
      write({ type: 'tool-start', tool: { id, name, args } });
      write({ type: 'tool-result', tool: { id, name }, status: 'error', result });
      return result;
    },
    readsAgain: true,
    limits: { steps: builder.maxCalls },
    signal,
    stopsBetweenTools: true,
  });
  if (end === 'stopped') return;
  const latencyMs = Math.round(performance.now() - startedAtMs);
  write({
    type: 'done',
    result: { model: answeredBy, provider: 'anthropic', text: lastText, latencyMs },
  });
}

function createToolRunner({ tools, ownTools }: BuilderTask, services: BuilderServices, stop: AbortSignal) {
  const { createGlobalExecuteTool, memoryManager, debugLog, projectIndexUtils, resolvedPaths } = services;
  const executeTool = createGlobalExecuteTool(
    memoryManager,
    debugLog,
    projectIndexUtils,
    resolvedPaths,
    stop,
  );
  return async ({ name, arguments: args }: ProposedToolCall): Promise<unknown> => {
    const runOwn = ownValue(ownTools, name);
    if (runOwn) return runOwn(args);
    // Models also call tools that they know from elsewhere, and the executor has all of them.
    if (!tools.some((tool) => tool.name === name)) return { error: `Unknown tool: ${name}` };
    return executeTool(name, args, { currentProjectId: null });
  };
}
