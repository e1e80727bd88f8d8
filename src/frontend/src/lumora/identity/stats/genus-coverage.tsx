/*
 * Draws one badge for each genus in a fixed list, with Lumora last, whatever order the counts come
 * in. Names in `coverage` that are not on that list are not shown.
 */
import { Badge } from '#lib/ui/badge.js';
import { TintedBadge } from '#lib/ui/tinted-badge.js';
import { GENUS_COLORS, GENUS_LABELS } from '#lib/words/genera.js';
import { GENERA, LUMORA } from '#shared/lumora/lumora-identity.js';

/** How many notes come from each family of models. */
export function GenusCoverage({ coverage }: { coverage: Record<string, number> }) {
  return (
    <section>
      <h2 className="mb-2 font-semibold text-sm">
        Who wrote the notes <span className="font-normal text-ink-faint text-xs">Genus Coverage</span>
      </h2>
      <div className="flex flex-wrap gap-2">
        {[...GENERA, LUMORA].map((genus) => {
          // A genus without a count is taken as 0 and still gets a badge, a plain one without its
          // color, so that gaps can be seen. The text reads "1 note", but "0 notes" and "2 notes".
          const count = coverage[genus] ?? 0;
          const text = `${GENUS_LABELS[genus]} ${count} ${count === 1 ? 'note' : 'notes'}`;
          return count > 0 ? (
            <TintedBadge key={genus} color={GENUS_COLORS[genus]!}>
              {text}
            </TintedBadge>
          ) : (
            <Badge key={genus}>{text}</Badge>
          );
        })}
      </div>
    </section>
  );
}
