/*
 * Shows where an interest came from, as a badge with a label and a colour. Label and colour are
 * looked up separately by the source, and each has a fallback, so an unlisted source still gives a
 * badge.
 */
import { TintedBadge } from '#lib/ui/tinted-badge.js';
import type { InterestItem } from '#shared/news/interests.js';
import { ownValue } from '#shared/values/unknown-values.js';

type Origin = { source: string; minedFrom?: string };

const LABELS: Record<string, string> = { 'lumora-proposed': 'lumora' };

const MINED_LABELS: Record<string, string> = {
  keystone: 'mined from keystone',
  'profile.domains': 'mined from profile (domain)',
  'profile.values': 'mined from profile (value)',
};

/**
 * Being keyed by the source type, this fails to compile when a source is added without a colour.
 */
const INTEREST_ORIGIN_COLORS: Record<InterestItem['source'], string> = {
  manual: '#9CA3AF',
  'lumora-proposed': '#FBBF24',
  mined: '#60A5FA',
};

/** How an interest has come to the list. */
function interestOriginLabel({ source, minedFrom }: Origin): string {
  // "mined" with "profile.values" gives "mined from profile (value)". With an unlisted minedFrom,
  // or none, the label falls back to the plain source, "mined".
  const mined = source === 'mined' && minedFrom ? ownValue(MINED_LABELS, minedFrom) : undefined;
  return mined ?? ownValue(LABELS, source) ?? source;
}

/** Where colours would tell nothing apart, all have that of `color`. */
export function OriginBadge({ color, ...origin }: Origin & { color?: string }) {
  return (
    <TintedBadge
      color={
        color ?? ownValue<string>(INTEREST_ORIGIN_COLORS, origin.source) ?? INTEREST_ORIGIN_COLORS.manual
      }
    >
      {interestOriginLabel(origin)}
    </TintedBadge>
  );
}
