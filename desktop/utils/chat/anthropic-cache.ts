import type { TextBlockParam, Tool } from '@anthropic-ai/sdk/resources/messages';
import { convertToolsToAnthropic, type ToolDefinition } from './tool-converters.js';

/** An hour and not the usual five minutes: people come back to a conversation after a pause. */
const CACHE_MARK = { type: 'ephemeral', ttl: '1h' } as const;

export function toCachedSystem(text: string): TextBlockParam[] {
  return [{ type: 'text', text, cache_control: CACHE_MARK }];
}

/** In an order of their own, because servers answer in any order and the cache is lost with the first changed byte. */
export function toCachedTools(tools: ToolDefinition[]): Tool[] {
  const sorted = convertToolsToAnthropic(tools).toSorted((a, b) => a.name.localeCompare(b.name));
  // The mark on the last tool covers the whole list.
  return sorted.map((tool, index) =>
    index === sorted.length - 1 ? { ...tool, cache_control: CACHE_MARK } : tool,
  );
}
