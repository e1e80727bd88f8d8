import { useAnswer } from '#lib/server/use-answer.js';
import { GREY, TintedBadge } from '#lib/ui/tinted-badge.js';
import type { KeystoneList } from '#shared/memory/keystones.js';
import { PROVIDERS } from '#shared/models/catalog.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { estimateValue } from '../../../history/memo/context-estimate.js';
import { formatTokenCount } from '../../kit/context/format-token-count.js';

/** Of what stands around the keystones, and around each of them. */
const LAYER_TOKENS = 200;
const KEYSTONE_TOKENS = 10;

type UpstreamFactsProps = {
  tokens: number;
  genus: string;
  includesLayer1: boolean;
  /** Who wrote the note that is shown. */
  authorGenus?: string;
};

/** How much a model is given to look back on, and which one. */
export function UpstreamFacts({ tokens, genus, includesLayer1, authorGenus }: UpstreamFactsProps) {
  const layerTokens = useLayerTokens();
  const total = tokens + (includesLayer1 ? layerTokens : 0);
  return (
    <p className="flex flex-wrap items-center gap-2 text-ink-faint text-xs">
      {tokens > 0 ? (
        <span
          title={
            includesLayer1
              ? `${tokens} upstream + ${layerTokens} Layer 1 context`
              : `${tokens} upstream tokens`
          }
        >
          ~{formatTokenCount(total)} tokens upstream{includesLayer1 && ' (incl. Layer 1)'}
        </span>
      ) : (
        <span>No upstream connected</span>
      )}
      {genus !== 'unknown' && (
        <TintedBadge color={ownValue(PROVIDERS, genus)?.accent ?? GREY}>{genus}</TintedBadge>
      )}
      {authorGenus && authorGenus !== 'unknown' && authorGenus !== genus && <span>wrote: {authorGenus}</span>}
    </p>
  );
}

/** Of what the server adds of the user; zero for as long as nobody knows. */
function useLayerTokens(): number {
  const { data } = useAnswer<KeystoneList>('/api/keystone2/list?scope=global', { freshForMs: 60_000 });
  if (!data) return 0;
  const contents = data.approved.map(({ content }) => content).join('');
  return estimateValue(contents) + data.approved.length * KEYSTONE_TOKENS + LAYER_TOKENS;
}
