import type { ModelProvider } from '#shared/models/catalog.js';
import { cutTextStart } from '#shared/texts/cut-text.js';
import { type ChatMessage, joinText } from './chat-messages.js';
import { PROVIDER_DISPLAY } from './provider-identity.js';
import type { ToolDefinition } from './tool-converters.js';

/** With one tool more, these refuse the whole request. */
const MOST_TOOLS: Partial<Record<ModelProvider, number>> = { openai: 128, xai: 128, google: 512 };

/** Of the conversation: what was said before is hardly meant any more, and would take long to search. */
const RECENT_LENGTH = 50_000;

export type FittedTools = {
  tools: ToolDefinition[];
  /** Tells the user which had to stay out. */
  toolNotice?: string;
};

/**
 * As many tools as the provider takes. The application's own stay, and those that were named lately. The user's
 * servers share what room is left, each with its first tools, which are the usual ones.
 */
export function fitToolCount(
  tools: ToolDefinition[],
  { provider, messages }: { provider: ModelProvider; messages: ChatMessage[] },
): FittedTools {
  const most = MOST_TOOLS[provider] ?? Number.POSITIVE_INFINITY;
  if (provider === 'local' || tools.length <= most) return { tools };
  const said = cutTextStart(messages.map(({ content }) => joinText(content)).join('\n'), RECENT_LENGTH);
  const places = new Map<string, number>();
  const placed = tools.map((tool) => {
    const { name, server } = tool;
    if (!server || said.includes(name)) return { tool, place: 0 };
    const place = (places.get(server) ?? 0) + 1;
    places.set(server, place);
    return { tool, place };
  });
  const needed = placed.toSorted((a, b) => a.place - b.place).map(({ tool }) => tool);
  const kept = new Set(needed.slice(0, most));
  const leftOut = tools.filter((tool) => !kept.has(tool)).map(({ name }) => name);
  return {
    tools: tools.filter((tool) => kept.has(tool)),
    toolNotice: `${PROVIDER_DISPLAY[provider].name} takes ${most} tools at most, and there are ${tools.length}. It had to do without ${leftOut.join(', ')}. Name one of them in your message to have it along, or turn off an MCP server that you do not need.`,
  };
}
