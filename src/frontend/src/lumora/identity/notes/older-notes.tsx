/*
 * Points to the Context Explorer as soon as one kind of note has reached its limit.
 */
import { openView } from '#lib/window/navigation.js';
import { type IdentityItem, MAX_ASIDES, NOTES_PER_GENUS } from '#shared/lumora/lumora-identity.js';

/** Tells where the rest is, once there may be more than the list holds. */
export function OlderNotes({ items }: { items: readonly IdentityItem[] }) {
  const counts = new Map<string, number>();
  for (const { type, genus } of items) {
    // Asides share one count whoever wrote them, while other notes are counted per genus.
    const kind = type === 'aside' ? type : String(genus);
    counts.set(kind, (counts.get(kind) ?? 0) + 1);
  }
  // Reaching the limit is enough: a list cut off there looks the same as one that just fills it.
  const isFull = [...counts].some(
    ([kind, count]) => count >= (kind === 'aside' ? MAX_ASIDES : NOTES_PER_GENUS),
  );
  if (!isFull) return null;
  return (
    <p className="py-2 text-ink-faint text-sm">
      These are the latest. Older ones are among your memories:{' '}
      <button type="button" onClick={() => openView('context')} className="text-info hover:underline">
        look for them in the Context Explorer
      </button>
      .
    </p>
  );
}
