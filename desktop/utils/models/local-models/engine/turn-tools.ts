/*
 * Turns the tools of one turn into functions that a model can call, and reports each call through
 * `onEvent`. A call cleans the arguments, announces its start, runs the tool and returns text for
 * the model. All calls share one counter and one budget of letters, so long results early in the
 * turn leave less for later ones. Create it anew for each turn, since neither is ever reset.
 */
import { systemClock } from '#base/clock/clock.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import type { ToolDefinition } from '../../chat/tool-converters.js';
import { showingProgress } from '../../tool-loop/tool-progress.js';
import type { LocalChatEvent } from '../local-inference-types.js';
import type { ModelUser } from './model-users.js';
import type { RuntimeFunctions } from './runtime-types.js';
import { trimToolResultForLocal } from './tool-results.js';
import { readToolArguments, toArgumentsSchema } from './tool-schema.js';

type TurnToolsOptions = {
  tools: ToolDefinition[];
  executeTool: (name: string, args: JsonRecord) => Promise<unknown>;
  onEvent: (event: LocalChatEvent) => void;
  /** Of all results together. */
  charBudget: number;
  runTool: ModelUser['runTool'];
};

/** The tools of one turn, as the model calls them. */
export function createTurnTools({ tools, executeTool, onEvent, charBudget, runTool }: TurnToolsOptions) {
  let callCount = 0;
  let charsLeft = charBudget;

  async function call({ name, parameters }: ToolDefinition, given: unknown): Promise<string> {
    callCount += 1;
    // The counter keeps the ids apart when two calls start within the same millisecond.
    const id = `call_${callCount}_${systemClock.now()}`;
    const args = readToolArguments(given, parameters);
    onEvent({ type: 'tool-start', tool: { id, name, args } });
    const succeed = (result: unknown) =>
      onEvent({ type: 'tool-result', tool: { id, name }, status: 'success', result });

    // The executor would list every tool of the system, of which the model can call none but these.
    if (name === 'list-available-tools') {
      // Descriptions are left out only on an explicit `false`; a missing argument includes them.
      // This list is not charged to the budget.
      const result = listTools(args.includeDescriptions !== false);
      succeed(result);
      return JSON.stringify(result);
    }
    try {
      const show = (text: string) => onEvent({ type: 'tool-progress', tool: { id, name }, text });
      const result = await runTool(() => showingProgress(show, () => executeTool(name, args)));
      succeed(result);
      // The event above carries the whole result, and only the model's copy is trimmed.
      // `JSON.stringify` answers undefined for a tool that returns nothing, hence the fallback to
      // a string.
      return takeFromBudget(typeof result === 'string' ? result : (JSON.stringify(result) ?? ''), name);
    } catch (error) {
      const message = errorMessage(error);
      onEvent({ type: 'tool-result', tool: { id, name }, status: 'error', result: message });
      // Returned and not thrown, so that the model reads the error as the tool's answer and can go
      // on with its turn.
      return `Error: ${message}`;
    }
  }

  function takeFromBudget(text: string, name: string): string {
    const trimmed = trimToolResultForLocal(text, name, charsLeft);
    // Charges the untrimmed length, but at most what is left, so the budget never falls below
    // zero. With 5000 letters, a result of 3000 leaves 2000; one of 4000 is then cut to 2000 and
    // leaves 0.
    charsLeft -= Math.min(text.length, charsLeft);
    return trimmed;
  }

  function listTools(withDescriptions: boolean) {
    return {
      tools: tools.map(({ name, description = '' }) => (withDescriptions ? { name, description } : { name })),
      total: tools.length,
      note: `These ${tools.length} tools are the only ones callable in this local chat session.`,
    };
  }

  const functions: RuntimeFunctions = Object.fromEntries(
    tools.map((tool) => [
      tool.name,
      {
        description: tool.description ?? '',
        params: toArgumentsSchema(tool.parameters),
        handler: (args: unknown) => call(tool, args),
      },
    ]),
  );
  // Failed calls and calls that just list the tools count as well, since the counter rises before
  // anything runs.
  return { functions, wereCalled: () => callCount > 0 };
}
