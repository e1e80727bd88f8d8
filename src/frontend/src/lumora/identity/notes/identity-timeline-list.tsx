/*
 * Shows notes of all kinds in one list, in the order they are handed over, or a hint on how notes
 * come about when there are none. Each row takes its text and buttons from useNoteText, so
 * correcting and forgetting work the same here as among the reflections, and adds a line on where
 * the note came from.
 */
import { Orbit } from 'lucide-react';
import { RowList } from '#lib/ui/list/row-list.js';
import { EmptyState } from '#lib/ui/states.js';
import type { IdentityItem } from '#shared/lumora/lumora-identity.js';
import { GenusBadge, IdentityNoteTypeBadge } from '../badges/note-badges.js';
import { formatIdentityDate } from '../formats.js';
import { NoteRow } from './note-row.js';
import { useNoteText } from './note-text.js';
import { OlderNotes } from './older-notes.js';

export function IdentityTimelineList({ items }: { items: IdentityItem[] }) {
  if (items.length === 0) {
    return (
      <EmptyState
        icon={<Orbit />}
        title="No identity data yet."
        hint={
          'Self-notes are generated during the Dream Cycle (nightly).\nMargin notes come from Reflection nodes on the Flows canvas.'
        }
      />
    );
  }
  return (
    <>
      <RowList label="Timeline" texts={items.map(({ content }) => content)}>
        {items.map((item, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: notes have no id, and two may be alike
          <IdentityNote key={index} item={item} />
        ))}
      </RowList>
      <OlderNotes items={items} />
    </>
  );
}

/**
 * A component of its own because useNoteText keeps state: each row has to remember for itself
 * whether it is being edited.
 */
function IdentityNote({ item }: { item: IdentityItem }) {
  const { text, actions } = useNoteText(item);
  return (
    <NoteRow
      badges={
        <>
          <IdentityNoteTypeBadge type={item.type} />
          <GenusBadge genus={item.genus} />
        </>
      }
      authorModel={item.authorModel}
      date={formatIdentityDate(item.timestamp)}
      actions={actions}
    >
      {text}
      <Origin item={item} />
    </NoteRow>
  );
}

function Origin({ item }: { item: IdentityItem }) {
  if (item.type === 'aside') {
    return (
      item.includeLayer1 && (
        <p className="mt-2 text-ink-faint text-xs">
          The model knew your keystones: <span>Layer 1 context was included</span>
        </p>
      )
    );
  }
  // Sources are named for a convergence that has some. Other notes, and a convergence with a
  // missing or empty list, get no line.
  if (item.type !== 'convergence' || !item.sourceGenera?.length) return null;
  return (
    <p className="mt-2 flex flex-wrap items-center gap-1.5 text-ink-faint text-xs">
      Sources:
      {item.sourceGenera.map((genus) => (
        <GenusBadge key={genus} genus={genus} />
      ))}
    </p>
  );
}
