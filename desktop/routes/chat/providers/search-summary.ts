import type { ChatStreamEvent } from '#shared/chat/chat-events.js';
import { isRecord, type JsonRecord, recordOf } from '#shared/values/unknown-values.js';

/** How much a memory search found, and where it looked. A result that does not say so is read by what was asked. */
export function summarizeSearch(
  args: JsonRecord,
  result: unknown,
): Extract<ChatStreamEvent, { type: 'search-summary' }> {
  const { results, appliedFilters }: JsonRecord = isRecord(result) ? result : { results: result };
  const applied = recordOf(appliedFilters);
  return {
    type: 'search-summary',
    tool: 'memory-search',
    count: Array.isArray(results) ? results.length : 0,
    scope: String(applied.scope ?? (args.projectId ? 'scoped' : 'global')),
    filters: applied.filters ?? args,
    mode: String(applied.mode ?? args.mode ?? 'hybrid'),
  };
}
