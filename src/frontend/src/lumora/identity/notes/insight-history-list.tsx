import { Sparkles, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Badge } from '#lib/ui/badge.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { LongText } from '#lib/ui/long-text.js';
import { EmptyState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import type { DailyInsight } from '#shared/profile/daily-insight.js';
import { archiveMemories } from '../../../archived-memories/change-archive.js';
import { InsightSources } from '../../../home/insight/insight-sources.js';
import { FlavorBadge } from '../badges/note-badges.js';
import { formatIdentityDate } from '../formats.js';
import { NoteRow } from './note-row.js';
import { TabPurpose } from './tab-purpose.js';

export function InsightHistoryList({ insights }: { insights: DailyInsight[] }) {
  if (insights.length === 0) {
    return (
      <EmptyState
        icon={<Sparkles />}
        title="No daily insights yet."
        hint="Daily insights are generated once a day from your accumulated user-voice memories, surfaced from the Home view. They build up here over time."
        action={<Button onClick={() => openView('home')}>Go to Home</Button>}
      />
    );
  }
  return (
    <div className="flex flex-col gap-4">
      <TabPurpose lead="What Lumora has said to you, day by day.">
        Daily reflections Lumora writes back to you, sampled from your accumulated context. Each carries a
        flavor — prompt, echo, contradiction, thread, silence, return, invitation, or shadow — that frames how
        the source memory is being held.
      </TabPurpose>
      <RowList label="Insights">
        {insights.map((insight) => (
          <Insight key={insight.id} insight={insight} />
        ))}
      </RowList>
    </div>
  );
}

function Insight({ insight }: { insight: DailyInsight }) {
  const { id, flavor, lumoraVoiced, authorModel, insightDate, timestamp, content } = insight;
  const [areSourcesShown, setAreSourcesShown] = useState(false);
  const remove = () =>
    attempt('The insight was not removed', async () => {
      await archiveMemories([id], 'The insight');
      await reloadAnswers('/api/lumora/identity', '/api/daily-insight');
    });
  return (
    <NoteRow
      badges={
        <>
          <FlavorBadge flavor={flavor} />
          {lumoraVoiced && <Badge tone="sun">Lumora voice</Badge>}
        </>
      }
      authorModel={authorModel}
      date={insightDate || formatIdentityDate(timestamp)}
      actions={
        <>
          <Button
            size="small"
            look="quiet"
            aria-expanded={areSourcesShown}
            onClick={() => setAreSourcesShown(!areSourcesShown)}
          >
            Where it comes from
          </Button>
          <IconButton label="Remove this insight" size="small" className="hover:text-bad" onClick={remove}>
            <Trash2 />
          </IconButton>
        </>
      }
    >
      <LongText text={content} limit={240} />
      {areSourcesShown && <InsightSources insightId={id} />}
    </NoteRow>
  );
}
