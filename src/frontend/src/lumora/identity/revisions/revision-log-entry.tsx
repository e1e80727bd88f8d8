/*
 * Shows one entry of the keystone revision log: a header with action, category and time, the
 * reason if there is one, and then the change itself. What the change looks like depends on the
 * entry's type, with former wording struck through and labelled blocks where old and new stand
 * together.
 */
import type { ReactNode } from 'react';
import { formatClock } from '#lib/words/format-times.js';
import type { KeystoneRevisionEntry } from '#shared/lumora/lumora-identity.js';
import { CategoryBadge, RevisionActionBadge } from '../badges/keystone-badges.js';

export function RevisionLogEntry({ entry }: { entry: KeystoneRevisionEntry }) {
  // Not every type of entry has these fields, so each is looked for before it is read. The
  // target's category wins over the source's, and an empty one counts as missing.
  const category =
    ('targetCategory' in entry && entry.targetCategory) ||
    ('sourceCategory' in entry && entry.sourceCategory) ||
    null;
  return (
    <li className="flex flex-col gap-2 px-4 py-3 [contain-intrinsic-size:auto_7rem] [content-visibility:auto]">
      <div className="flex flex-wrap items-center gap-2 text-ink-faint text-xs">
        <RevisionActionBadge type={entry.type} />
        <CategoryBadge category={category} />
        {entry.type === 'reaffirm' && typeof entry.reaffirmedCount === 'number' && (
          <span>✓ {entry.reaffirmedCount}</span>
        )}
        <span className="ml-auto tabular-nums">{formatClock(entry.appliedAt)}</span>
      </div>
      {entry.reason && <p className="break-words text-ink-soft text-sm italic">{entry.reason}</p>}
      <Change entry={entry} />
    </li>
  );
}

/** What was said before, and what is said now. */
function Change({ entry }: { entry: KeystoneRevisionEntry }) {
  // The type decides which fields an entry has, so each case reads just its own. A new type needs
  // a case here for its change to be seen.
  switch (entry.type) {
    case 'reaffirm':
    case 'pending-approve':
      return <p className="break-words">{entry.targetContent}</p>;
    // The keystone or proposal no longer stands after these, so its text is struck through.
    case 'retire':
    case 'pending-deny':
      return <Former>{entry.targetContent}</Former>;
    case 'refine':
      return (
        <>
          <Wording heading="Previous wording:">
            <Former>{entry.oldContent}</Former>
          </Wording>
          <Wording heading="New wording:">{entry.newContent}</Wording>
        </>
      );
    case 'supersede': {
      const { newCategory, targetCategory } = entry;
      // The move is told only when there is one: from "values" to "work" the heading reads "New
      // active keystone (recategorized → work):". With the same category or none it stays "New
      // active keystone:".
      const move = newCategory && newCategory !== targetCategory ? ` (recategorized → ${newCategory})` : '';
      return (
        <>
          <Wording heading="Old keystone (preserved in history):">{entry.oldContent}</Wording>
          <Wording heading={`New active keystone${move}:`}>{entry.newContent}</Wording>
        </>
      );
    }
    case 'merge': {
      // An entry without a list of sources is shown as merged from 0 rather than failing.
      const sources = entry.sourceContents ?? [];
      return (
        <>
          <Wording heading={`Merged from ${sources.length} source keystones:`}>
            {sources.map((source) => (
              <p key={source}>{source}</p>
            ))}
          </Wording>
          <Wording heading={`Unified into${entry.newCategory ? ` (${entry.newCategory})` : ''}:`}>
            {entry.newContent}
          </Wording>
        </>
      );
    }
    case 'pending-merge':
      return (
        <>
          <Wording heading="Proposal:">{entry.sourceContents}</Wording>
          <Wording heading="Covered by:">{entry.targetContent}</Wording>
        </>
      );
    // An entry of another type still shows its header and reason, just no change.
    default:
      return null;
  }
}

function Wording({ heading, children }: { heading: string; children: ReactNode }) {
  return (
    <div className="break-words">
      <p className="text-ink-faint text-xs">{heading}</p>
      {children}
    </div>
  );
}

function Former({ children }: { children: string }) {
  return <s className="break-words text-ink-faint">{children}</s>;
}
