import { MessageSquareQuote } from 'lucide-react';
import type { IdentityItem } from '../../../../../shared/lumora-identity.js';
import { Badge } from '../../../lib/ui/badge.js';
import { RowList } from '../../../lib/ui/list/row-list.js';
import { LongText } from '../../../lib/ui/long-text.js';
import { EmptyState } from '../../../lib/ui/states.js';
import { GenusBadge } from '../badges/note-badges.js';
import { formatIdentityDate } from '../formats.js';
import { NoteRow } from './note-row.js';

/** What models noted in the margin of the user's flows. */
export function ReflectionsList({ items }: { items: IdentityItem[] }) {
  const asides = items.filter((item) => item.type === 'aside');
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
      <p className="max-w-3xl text-ink-faint text-sm">
        Margin notes the model wrote about response chains in your Flows. Each one is a self-directed
        observation, not a conversation. They feed into the Lumora convergence layer during the Dream Cycle.
      </p>
      <RowList label="Reflections">
        {asides.map((aside, index) => (
          <NoteRow
            // biome-ignore lint/suspicious/noArrayIndexKey: notes have no id, and two may be alike
            key={index}
            badges={<GenusBadge genus={aside.genus} />}
            tag={aside.includeLayer1 && <Badge>Layer 1 included</Badge>}
            authorModel={aside.authorModel}
            date={formatIdentityDate(aside.timestamp)}
          >
            <div className="italic">
              <LongText text={aside.content} limit={200} />
            </div>
          </NoteRow>
        ))}
      </RowList>
    </div>
  );
}
