/*
 * Picks the asides out of the identity items and lists them with a word on what they are, or
 * explains how to get some when there are none. Rows share useNoteText with the timeline, so a
 * reflection can be corrected or forgotten here too. The pointer to older notes is given the
 * asides alone, so notes of other kinds cannot bring it up.
 */
import { MessageSquareQuote } from 'lucide-react';
import { Badge } from '#lib/ui/badge.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { EmptyState } from '#lib/ui/states.js';
import type { IdentityItem } from '#shared/lumora/lumora-identity.js';
import { GenusBadge } from '../badges/note-badges.js';
import { formatIdentityDate } from '../formats.js';
import { NoteRow } from './note-row.js';
import { useNoteText } from './note-text.js';
import { OlderNotes } from './older-notes.js';
import { TabPurpose } from './tab-purpose.js';

/** What models noted in the margin of the user's flows. */
export function ReflectionsList({ items }: { items: IdentityItem[] }) {
  const asides = items.filter((item) => item.type === 'aside');
  // Looks at the filtered list: a user with many self-notes but no asides still gets the hint.
  if (asides.length === 0) {
    return (
      <EmptyState
        icon={<MessageSquareQuote />}
        title="No reflections yet."
        hint="Drop a Reflection node onto a Flow, connect it downstream of a response, and click Explore to capture margin notes from the model."
      />
    );
  }
  return (
    <div className="flex flex-col gap-4">
      <TabPurpose lead="What models thought to themselves while they answered you on the canvas.">
        Margin notes the model wrote about response chains in your Flows. Each one is a self-directed
        observation, not a conversation. They feed into the Lumora convergence layer during the Dream Cycle.
      </TabPurpose>
      <RowList label="Reflections" texts={asides.map(({ content }) => content)}>
        {asides.map((aside, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: notes have no id, and two may be alike
          <Reflection key={index} aside={aside} />
        ))}
      </RowList>
      <OlderNotes items={asides} />
    </div>
  );
}

/**
 * The narrowed type lets includeLayer1 be read without checking the type again. The row is its own
 * component so that each one holds its own editing state.
 */
function Reflection({ aside }: { aside: Extract<IdentityItem, { type: 'aside' }> }) {
  const { text, actions } = useNoteText(aside);
  return (
    <NoteRow
      badges={<GenusBadge genus={aside.genus} />}
      tag={
        aside.includeLayer1 && (
          <>
            <span>knew your keystones</span>
            <Badge>Layer 1 included</Badge>
          </>
        )
      }
      authorModel={aside.authorModel}
      date={formatIdentityDate(aside.timestamp)}
      actions={actions}
    >
      <div className="italic">{text}</div>
    </NoteRow>
  );
}
