import type { BuilderEvent } from '../../../../src/shared/ai-builders.js';
import { errorMessage, ownValue } from '../../../../src/shared/unknown-values.js';
import type { RouteContext } from '../../../server/route-context.js';
import type { RoundMessage, RoundToolCall, ToolResult } from '../../models/model-rounds/model-round.js';
import { explainEnding } from '../../models/model-rounds/read-answer.js';
import { holdsMask, MASKED_ARGUMENTS } from '../../models/redaction/mask-round.js';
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
  | 'settingsManager'
>;

type TurnRequest = {
  turns: unknown[];
  message: string;
  /** Keeps what the model says. */
  saveText(text: string): Promise<void>;
  write(event: BuilderEvent): void;
  signal: AbortSignal;
};

const CUT_CALL =
  'This call was not made: your answer reached its output limit in the middle of it. Write less at a time, for example a shorter file.';

/** Lets the builder's model work on one message until it has nothing more to do. */
export async function playBuilderTurn(
  builder: Builder,
  { turns, message, saveText, write, signal }: TurnRequest,
  services: BuilderServices,
): Promise<void> {
  const { debugLog, providers, usageLog } = services;
  const task = await builder.prepare(turns);
  const runTool = createToolRunner(task, services);
  const startedAtMs = performance.now();
  const messages: RoundMessage[] = [...toBuilderMessages(turns, builder), { role: 'user', content: message }];

  async function runCall(call: RoundToolCall): Promise<ToolResult> {
    const id = call.id ?? `tool_${crypto.randomUUID()}`;
    const { name, argsError } = call;
    write({ type: 'tool-start', tool: { id, name, args: call.arguments } });
    try {
      if (argsError) throw new Error(CUT_CALL);
      const result = (await runTool(call)) ?? null;
      write({ type: 'tool-result', tool: { id, name }, status: 'success', result });
      return { call, result };
    } catch (error) {
      const result = { error: errorMessage(error) };
      write({ type: 'tool-result', tool: { id, name }, status: 'error', result });
      return { call, result, isError: true };
    }
  }

  let lastText = '';
  for (let calls = 0; calls < builder.maxCalls; calls++) {
    const answer = await providers.playRound('anthropic', {
      model: BUILDER_MODEL,
      system: task.system,
      messages,
      tools: task.tools,
      maxTokens: builder.maxOutputTokens,
      signal,
    });
    const { model, contextVariant, usage, toolCalls } = answer;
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
    if (toolCalls.length === 0) break;

    const results: ToolResult[] = [];
    for (const call of toolCalls) {
      // One that runs is not cut short, but none begins for a reader who has left.
      signal.throwIfAborted();
      results.push(await runCall(call));
    }
    messages.push({ answer, results });
    signal.throwIfAborted();
  }
  const latencyMs = Math.round(performance.now() - startedAtMs);
  write({
    type: 'done',
    result: { model: BUILDER_MODEL, provider: 'anthropic', text: lastText, latencyMs },
  });
}

function createToolRunner({ tools, ownTools }: BuilderTask, services: BuilderServices) {
  const { createGlobalExecuteTool, memoryManager, debugLog, projectIndexUtils, resolvedPaths } = services;
  const executeTool = createGlobalExecuteTool(memoryManager, debugLog, projectIndexUtils, resolvedPaths);
  return async ({ name, arguments: args }: RoundToolCall): Promise<unknown> => {
    if (services.settingsManager.getSettings().redactPII && holdsMask(args))
      return { error: MASKED_ARGUMENTS };
    const runOwn = ownValue(ownTools, name);
    if (runOwn) return runOwn(args);
    // Models also call tools that they know from elsewhere, and the executor has all of them.
    if (!tools.some((tool) => tool.name === name)) return { error: `Unknown tool: ${name}` };
    return executeTool(name, args, { currentProjectId: null });
  };
}
