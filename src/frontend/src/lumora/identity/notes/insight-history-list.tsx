import { Sparkles } from 'lucide-react';
import type { DailyInsight } from '../../../../../shared/daily-insight.js';
import { Badge } from '../../../lib/ui/badge.js';
import { RowList } from '../../../lib/ui/list/row-list.js';
import { LongText } from '../../../lib/ui/long-text.js';
import { EmptyState } from '../../../lib/ui/states.js';
import { FlavorBadge } from '../badges/note-badges.js';
import { formatIdentityDate } from '../formats.js';
import { NoteRow } from './note-row.js';

export function InsightHistoryList({ insights }: { insights: DailyInsight[] }) {
  if (insights.length === 0) {
    return (
      <EmptyState
        icon={<Sparkles />}
        title="No daily insights yet."
        hint="Daily insights are generated once a day from your accumulated user-voice memories, surfaced from the Home view. They build up here over time."
      />
    );
  }
  return (
    <div className="flex flex-col gap-4">
      <p className="max-w-3xl text-ink-faint text-sm">
        Daily reflections Lumora writes back to you, sampled from your accumulated context. Each carries a
        flavor — prompt, echo, contradiction, thread, silence, return, invitation, or shadow — that frames how
        the source memory is being held.
      </p>
      <RowList label="Insights">
        {insights.map(({ id, flavor, lumoraVoiced, authorModel, insightDate, timestamp, content }) => (
          <NoteRow
            key={id}
            badges={
              <>
                <FlavorBadge flavor={flavor} />
                {lumoraVoiced && <Badge tone="sun">Lumora voice</Badge>}
              </>
            }
            authorModel={authorModel}
            date={insightDate || formatIdentityDate(timestamp)}
          >
            <LongText text={content} limit={240} />
          </NoteRow>
        ))}
      </RowList>
    </div>
  );
}
