/*
 * Turns the category of a keystone and the action of a revision into tinted badges by way of two
 * tables. A value without an entry still gets a badge, in grey and with its own name, so a new one
 * stays visible before it is added here.
 */
import { GREY, TintedBadge } from '#lib/ui/tinted-badge.js';
import { ownValue } from '#shared/values/unknown-values.js';

const CATEGORY_COLORS: Record<string, string> = {
  'self-awareness': '#F59E0B',
  values: '#10B981',
  perspective: '#3B82F6',
  relationship: '#EC4899',
  capability: '#8B5CF6',
};

/**
 * A pending action that was settled reads like the direct one: `pending-merge` and `merge` both
 * say Merged in the same colour.
 */
const REVISION_ACTION_STYLES: Record<string, { label: string; color: string }> = {
  reaffirm: { label: 'Reaffirmed', color: '#10B981' },
  refine: { label: 'Refined', color: '#60A5FA' },
  supersede: { label: 'Superseded', color: '#A78BFA' },
  retire: { label: 'Retired', color: '#9CA3AF' },
  merge: { label: 'Merged', color: '#F472B6' },
  'pending-approve': { label: 'Approved', color: '#10B981' },
  'pending-merge': { label: 'Merged', color: '#F472B6' },
  'pending-deny': { label: 'Declined', color: '#9CA3AF' },
};

export function CategoryBadge({ category }: { category: string | null | undefined }) {
  // Null, undefined and an empty text all give no badge.
  if (!category) return null;
  return <TintedBadge color={ownValue(CATEGORY_COLORS, category) ?? GREY}>{category}</TintedBadge>;
}

export function RevisionActionBadge({ type }: { type: string }) {
  // An action such as `split`, which has no entry, becomes its own label and is shown as SPLIT by
  // the style below.
  const { label, color } = ownValue(REVISION_ACTION_STYLES, type) ?? { label: type, color: '#9CA3AF' };
  return (
    <TintedBadge color={color}>
      <span className="uppercase">{label}</span>
    </TintedBadge>
  );
}
