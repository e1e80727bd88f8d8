/*
 * Compares two versions of the ikigai by the texts of their entries, and tells the user what came,
 * what went and which statement was replaced.
 */
import { joinFacts } from '#lib/words/join-facts.js';
import type { IkigaiDocument, IkigaiItem } from '#shared/profile/ikigai.js';
import { countEntries, listItems, REGION_KEYS } from './ikigai-regions.js';

/**
 * `statement` is the old one, and null when it hasn't changed.
 */
type Changes = { added: ReadonlySet<string>; gone: string[]; statement: string | null };

/** What a new drawing has brought, and what it has replaced. */
export function compareDrawings(before: IkigaiDocument | null, ikigai: IkigaiDocument): Changes {
  // With no earlier document, or with the same version, nothing counts as new.
  if (!before || before.version === ikigai.version) return { added: new Set(), gone: [], statement: null };
  // Texts are compared, not ids, so an entry that comes back word for word counts as kept, even in
  // another region. From A, B to A, C with C by the AI, C is added and B is gone.
  const old = new Set(listEntries(before).map(({ text }) => text));
  const entries = listEntries(ikigai);
  const now = new Set(entries.map(({ text }) => text));
  // What the user has written since then is known to them.
  const drawn = entries.filter(({ source, text }) => source === 'ai' && !old.has(text));
  const { statement } = before.center;
  return {
    added: new Set(drawn.map(({ text }) => text)),
    gone: [...old].filter((text) => !now.has(text)),
    statement: statement === ikigai.center.statement ? null : statement,
  };
}

export function DrawingChanges({ changes: { added, gone, statement } }: { changes: Changes }) {
  // An empty old statement alone shows nothing either.
  if (added.size + gone.length === 0 && !statement) return null;
  return (
    <div role="status" className="mx-3 mb-5 border-line-strong border-l-2 pl-3 text-ink-soft text-sm">
      <p>{added.size > 0 ? `New: ${countEntries(added.size)}, marked below.` : 'No new entries.'}</p>
      {gone.length > 0 && <p className="mt-1 text-ink-faint">No longer there: {joinFacts(...gone)}</p>}
      {statement && <p className="mt-1 text-ink-faint">In the middle stood: “{statement}”</p>}
    </div>
  );
}

function listEntries(ikigai: IkigaiDocument): IkigaiItem[] {
  return REGION_KEYS.flatMap((region) => listItems(ikigai, region));
}
