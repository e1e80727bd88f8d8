/*
 * Makes the badges for notes and insights: what type a note is, which genus wrote it and which
 * flavor an insight has. Each looks its value up in a table and falls back to grey when there is
 * no entry. A missing genus or flavor gives no badge, while a type is required.
 */
import { GREY, TintedBadge } from '#lib/ui/tinted-badge.js';
import { GENUS_COLORS, GENUS_LABELS } from '#lib/words/genera.js';
import { ownValue } from '#shared/values/unknown-values.js';

const NOTE_TYPES: Record<string, { label: string; color: string }> = {
  'self-note': { label: 'Self-Note', color: '#D97706' },
  convergence: { label: 'Convergence', color: '#A78BFA' },
  aside: { label: 'Margin Note', color: '#6366F1' },
};

/**
 * `silence` has the same grey as a flavor without an entry, so there only the word tells them
 * apart.
 */
const FLAVOR_COLORS: Record<string, string> = {
  prompt: '#A78BFA',
  echo: '#10B981',
  contradiction: '#F59E0B',
  thread: '#3B82F6',
  silence: GREY,
  return: '#EC4899',
  invitation: '#FBBF24',
  shadow: '#7C3AED',
};

export function IdentityNoteTypeBadge({ type }: { type: string }) {
  // A type without an entry is shown under its raw name.
  const { label, color } = ownValue(NOTE_TYPES, type) ?? { label: type, color: GREY };
  return <TintedBadge color={color}>{label}</TintedBadge>;
}

/** The family of models that wrote something. */
export function GenusBadge({ genus }: { genus: string | null }) {
  if (!genus) return null;
  // Colour and label are looked up apart from each other, so a genus that has only one of them
  // keeps it and falls back for the other.
  return (
    <TintedBadge color={ownValue(GENUS_COLORS, genus) ?? GREY}>
      {ownValue(GENUS_LABELS, genus) ?? genus}
    </TintedBadge>
  );
}

/** How an insight holds the memory that it comes from. */
export function FlavorBadge({ flavor }: { flavor: string | null }) {
  if (!flavor) return null;
  return <TintedBadge color={ownValue(FLAVOR_COLORS, flavor) ?? GREY}>{flavor.toLowerCase()}</TintedBadge>;
}
