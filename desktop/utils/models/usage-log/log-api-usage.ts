import type { DebugLog } from '#base/debug-log.js';
import { PROVIDERS } from '#shared/models/catalog.js';
import type { TokenCounts } from '#shared/models/usage.js';
import { isRecord, ownValue, recordOf } from '#shared/values/unknown-values.js';
import type { UsageRecord } from './usage-entry.js';
import type { UsageLog } from './usage-log.js';

export type ApiUsage = UsageRecord & {
  /** The provider's raw answer; ignored when `usage` is given. */
  response?: unknown;
};

/** Records one outside call. Callers need not wait, and a failure never reaches them. */
export async function logApiUsage(
  usageLog: Pick<UsageLog, 'recordUsage'> | null | undefined,
  debugLog: DebugLog | null | undefined,
  { response, ...record }: ApiUsage,
): Promise<boolean> {
  try {
    if (!usageLog || !record.provider || !record.model) return false;
    const usage = record.usage ?? extractUsage(record.provider, response);
    return usage ? await usageLog.recordUsage({ ...record, usage }) : false;
  } catch {
    debugLog?.('usage not recorded');
    return false;
  }
}

/** The token counts of a provider's answer, or null when they cannot be told. */
export function extractUsage(provider: string, response: unknown): TokenCounts | null {
  if (!isRecord(response)) return null;
  const usage = recordOf(response.usage);
  switch (ownValue(PROVIDERS, provider)?.dialect ?? provider) {
    case 'anthropic':
      return counts(
        usage.input_tokens,
        usage.output_tokens,
        usage.cache_read_input_tokens,
        usage.cache_creation_input_tokens,
      );
    case 'openai': {
      // Both report shapes: read under the wrong names, a call would count as free.
      const input = toCount(usage.prompt_tokens) || toCount(usage.input_tokens);
      const output = toCount(usage.completion_tokens) || toCount(usage.output_tokens);
      const details = { ...recordOf(usage.input_tokens_details), ...recordOf(usage.prompt_tokens_details) };
      return counts(
        input,
        // xAI counts its reasoning, which is billed as output, in the total alone.
        Math.max(output, toCount(usage.total_tokens) - input),
        details.cached_tokens,
        details.cache_write_tokens,
      );
    }
    case 'google': {
      const metadata = recordOf(response.usageMetadata);
      return counts(
        metadata.promptTokenCount,
        // Thoughts are billed as output too, but counted apart from it.
        toCount(metadata.candidatesTokenCount) + toCount(metadata.thoughtsTokenCount),
        metadata.cachedContentTokenCount,
      );
    }
    // These report no tokens, but each of their calls shows in the ledger.
    case 'local':
    case 'tavily':
    case 'semrush':
    case 'twitter':
      return counts();
    default:
      return null;
  }
}

function counts(
  input?: unknown,
  output?: unknown,
  cacheRead?: unknown,
  cacheCreation?: unknown,
): TokenCounts {
  return {
    inputTokens: toCount(input),
    outputTokens: toCount(output),
    cacheReadTokens: toCount(cacheRead),
    cacheCreationTokens: toCount(cacheCreation),
  };
}

function toCount(value: unknown): number {
  return Number(value) || 0;
}
