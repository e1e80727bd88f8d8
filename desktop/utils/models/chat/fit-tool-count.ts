import { MODEL_FAMILIES, type ModelProvider, PROVIDERS, type Provider } from '#shared/models/catalog.js';
import { cutTextStart } from '#shared/texts/cut-text.js';
import { type ChatMessage, joinText } from './chat-messages.js';
import type { ToolDefinition } from './tool-converters.js';

/** About a quarter of what a model reads at once. The rest is for the conversation. */
const MOST_LETTERS = 200_000;

/** Of the conversation: what was said before is hardly meant any more, and would take long to search. */
const RECENT_LENGTH = 50_000;

export type FittedTools = {
  tools: ToolDefinition[];
  /** Tells the user which had to stay out. */
  toolNotice?: string;
};

/**
 * As many tools as the provider takes, and a model has room for. The application's own stay, and those that were named
 * lately. The user's servers share what room is left, each with its first tools, which are the usual ones.
 */
export function fitToolCount(
  tools: ToolDefinition[],
  { provider, messages }: { provider: ModelProvider; messages: ChatMessage[] },
): FittedTools {
  if (provider === 'local') return { tools };
  const { mostTools: most = Number.POSITIVE_INFINITY }: Provider = PROVIDERS[provider];
  const lengths = new Map(tools.map((tool) => [tool, JSON.stringify(tool).length]));
  const sum = (some: ToolDefinition[]) => some.reduce((total, tool) => total + lengths.get(tool)!, 0);
  const isTooLong = sum(tools) > MOST_LETTERS;
  if (tools.length <= most && !isTooLong) return { tools };
  const said = cutTextStart(messages.map(({ content }) => joinText(content)).join('\n'), RECENT_LENGTH);
  const places = new Map<string, number>();
  const placed = tools.map((tool) => {
    const { name, server } = tool;
    if (!server || said.includes(name)) return { tool, place: 0 };
    const place = (places.get(server) ?? 0) + 1;
    places.set(server, place);
    return { tool, place };
  });
  const needed = placed.toSorted((a, b) => a.place - b.place).slice(0, most);
  let lettersLeft = MOST_LETTERS;
  const kept = new Set<ToolDefinition>();
  for (const { tool } of needed) {
    const length = lengths.get(tool)!;
    if (tool.server && length > lettersLeft) continue;
    lettersLeft -= length;
    kept.add(tool);
  }
  const leftOut = tools.filter((tool) => !kept.has(tool));
  if (leftOut.length === 0) return { tools };
  const name = MODEL_FAMILIES[provider];
  const servers = new Set(leftOut.map(({ server }) => server));
  const reason = isTooLong
    ? `The tools of ${[...servers].join(', ')} are too long to go along whole with each message to ${name}.`
    : `${name} takes ${most} tools at most, and there are ${tools.length}.`;
  return {
    tools: tools.filter((tool) => kept.has(tool)),
    toolNotice: `${reason} It had to do without ${leftOut.map((tool) => tool.name).join(', ')}. Name one of them in your message to have it along, or turn off an MCP server that you do not need.`,
  };
}
