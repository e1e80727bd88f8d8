import { dirname } from 'node:path';
import { withLocalTimes } from '#shared/values/local-day.js';
import { errorMessage, type JsonRecord } from '#shared/values/unknown-values.js';
import { noteToolResult } from '#store/privacy/told-passages.js';
import type { ToolDefinition } from '../../models/chat/tool-converters.js';
import { listSources } from '../../tools/catalogue/built-in-tools.js';
import { createYesAsker } from '../../tools/consent/ask-first.js';
import { findSourcesIn, joinTurn, noteOutsideTexts } from '../../tools/consent/outside-texts.js';
import type { SpecialToolResult } from '../lumora-streaming/turn-types.js';
import { ToolError } from './tool-error.js';
import { TOOL_FAMILIES, type ToolServices } from './tool-families.js';
import type {
  LumoraTool,
  LumoraTools,
  OnSpecialTool,
  ToolAnswer,
  ToolFamily,
  ToolTurn,
} from './tool-types.js';

/** What the assistant may use of the tools that all chats share: nothing that changes what belongs to the user. */
const LUMORA_READ_TOOLS: ReadonlySet<string> = new Set([
  'kestrelbay_help_search',
  'memory-search',
  // The search clips long memories, and refers to this.
  'read_memory',
  'search-conversation-history',
  'search_self_memory',
  'keystone-list',
  'get_timeline',
  'get_daily_insights',
  'list_interests',
  'list_news_digests',
  'read_news_digest',
  'list_twitter_digests',
  'read_twitter_digest',
  'list-notebook-pages',
  'read-notebook-page',
  'search-notebook-pages',
  'list-ingested-documents',
  'get-document-chunks',
  'get-specific-chunk-content',
  'fetch-notebook-image',
  'write-self-note',
  'lumora-keystone-propose',
]);

/**
 * Only built-in tools are looked at: a server of the user could give a tool of its own one of the names above, and would
 * be waited for at each message.
 */
export function createLumoraTools(services: ToolServices): LumoraTools {
  const families = TOOL_FAMILIES.map((create) => create(services));
  const ownTools = new Map(
    families.flatMap((family) => family.tools.map((tool) => [tool.name, { tool, family }] as const)),
  );
  const sharedTools = services.getBuiltInTools().filter(({ name }) => LUMORA_READ_TOOLS.has(name));
  const { memoryPath } = services.resolvedPaths;
  /** System messages name full paths, and with them often the person who uses this machine. */
  const profileRoot = memoryPath && dirname(memoryPath);

  function getLumoraTools(...views: (string | undefined)[]): ToolDefinition[] {
    const offered = families
      .filter(({ view }) => !view || views.includes(view))
      .flatMap(({ tools }) =>
        tools.map(({ name, description, parameters }) => ({ name, description, parameters })),
      );
    // Providers refuse a request that names a tool twice.
    const names = new Set(offered.map(({ name }) => name));
    return [...sharedTools.filter(({ name }) => !names.has(name)), ...offered];
  }

  function createSpecialTools(turn: ToolTurn): OnSpecialTool {
    const findRefusal = createYesAsker(services.userConsent, turn.signal);
    const runInTurn = joinTurn(listSources);
    // What she said then tells of what she had read.
    runInTurn(() => {
      for (const message of turn.conversation.messages) {
        if (message.role === 'user') continue;
        noteOutsideTexts(...message.toolCalls.flatMap(({ name, args }) => listSourcesOf(name, args)));
      }
    });
    return (name, args) => runInTurn(() => runTool(name, args, { turn, findRefusal }));
  }

  function listSourcesOf(tool: string, args: JsonRecord): string[] {
    const own = ownTools.get(tool);
    return own ? [own.tool.source ?? []].flat() : listSources(tool, args);
  }

  async function runTool(
    name: string,
    args: JsonRecord,
    { turn, findRefusal }: { turn: ToolTurn; findRefusal: ReturnType<typeof createYesAsker> },
  ): Promise<SpecialToolResult | null> {
    const own = ownTools.get(name);
    if (!own) {
      if (sharedTools.some((tool) => tool.name === name)) return null;
      return fail(`Tool '${name}' is not available in the overlay.`);
    }
    try {
      requireView(own, turn);
      const refusal = await findRefusal(own.tool, args, turn);
      if (refusal) return fail(refusal);
      const answer = await own.tool.run(args, turn);
      noteToolResult(answer);
      noteOutsideTexts(...[own.tool.source ?? findSourcesIn(answer)].flat());
      return toResult(answer);
    } catch (error) {
      const message = errorMessage(error).replaceAll(profileRoot, '');
      return fail(error instanceof ToolError ? message : `${name} failed: ${message}`);
    }
  }

  const toolPlaces = [...new Set(families.flatMap(({ place }) => place ?? []))].map((place) => {
    const tools = families.filter((family) => family.place === place).flatMap((family) => family.tools);
    // In words: a reply that names a tool passes for one that only tells of its use.
    return `${place} (${tools.map(({ name }) => name.replace(/[_-]/g, ' ')).join(', ')})`;
  });
  return { getLumoraTools, toolPlaces, createSpecialTools };
}

/** A model may call a tool that it was offered on another screen. */
function requireView(
  { tool, family }: { tool: LumoraTool; family: ToolFamily },
  { currentView }: ToolTurn,
): void {
  const { view, place, runsAnywhere } = family;
  if (!view || runsAnywhere || view === currentView) return;
  const current = currentView || 'unknown';
  throw new ToolError(
    tool.refuse?.(current) ?? `${tool.name} is only available on ${place}. Currently on '${current}'.`,
  );
}

function toResult(answer: ToolAnswer): SpecialToolResult {
  return 'resultText' in answer ? answer : { resultText: JSON.stringify(withLocalTimes(answer)) };
}

function fail(error: string): SpecialToolResult {
  return { resultText: JSON.stringify({ error }), isError: true };
}
