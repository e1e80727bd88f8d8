import { memo } from 'react';
import type { NodeTokenUsage } from '../node-data.js';
import { formatTokenCount } from './format-token-count.js';

type SentTokensLineProps = Pick<
  NodeTokenUsage,
  'actualInputTokens' | 'actualOutputTokens' | 'cacheReadTokens'
>;

/** What a finished turn really took. */
export const SentTokensLine = memo(function SentTokensLine({
  actualInputTokens = 0,
  actualOutputTokens = 0,
  cacheReadTokens = 0,
}: SentTokensLineProps) {
  if (!(actualInputTokens > 0)) return null;
  return (
    <p className="flex flex-wrap gap-x-1 text-ink-faint text-xs">
      <span>
        Sent:{' '}
        <strong className="font-medium text-ink-soft">~{formatTokenCount(actualInputTokens)} tokens</strong>
      </span>
      {actualOutputTokens > 0 && <span>· reply ~{formatTokenCount(actualOutputTokens)}</span>}
      {cacheReadTokens >= 1000 && (
        <span title="Tokens served from the API's prompt cache — billed at a lower rate and not counted against context-window pressure.">
          · cached ~{formatTokenCount(cacheReadTokens)}
        </span>
      )}
    </p>
  );
});
