/*
 * Pages through the daily insights, 500 at a time. The first page comes from the parent and is
 * never requested here; later ones are fetched by offset when the user turns to them. Each row can
 * unfold its sources or be removed, which archives the memory behind it and then reloads the
 * answers that may still contain it.
 */
import { Sparkles, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { reloadAnswers, useAnswer, useLastAnswer } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { Badge } from '#lib/ui/badge.js';
import { Button, IconButton } from '#lib/ui/button.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { LongText } from '#lib/ui/long-text.js';
import { Pager } from '#lib/ui/pager.js';
import { EmptyState, ErrorState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import type { DailyInsight, DailyInsights } from '#shared/profile/daily-insight.js';
import { archiveMemories } from '../../../archived-memories/change-archive.js';
import { InsightSources } from '../../../home/insight/insight-sources.js';
import { FlavorBadge } from '../badges/note-badges.js';
import { formatIdentityDate } from '../formats.js';
import { NoteRow } from './note-row.js';
import { TabPurpose } from './tab-purpose.js';

/** So many the server answers at once. */
const PAGE_SIZE = 500;

/** Years of daily insights: the first page is there already. */
export function InsightHistoryList({ first }: { first: DailyInsights }) {
  const [page, setPage] = useState(1);
  // With 1200 insights this gives 3 pages, and with none it gives 0.
  const pageCount = Math.ceil(first.total / PAGE_SIZE);
  // The page is capped because removals can shrink the total: on page 3, a drop from 1001 to 1000
  // leaves 2 pages and an offset of 500 instead of 1000. With no insights the offset is -500,
  // which counts as the first page below.
  const offset = (Math.min(page, pageCount) - 1) * PAGE_SIZE;
  // A null path stands for the first page, where there is nothing to ask for.
  const { data, error, reload } = useAnswer<DailyInsights>(
    offset > 0 ? `/api/daily-insights/history?limit=${PAGE_SIZE}&offset=${offset}` : null,
  );
  const later = useLastAnswer(data);
  // Until a later page has an answer, the first one stands in, so the list is not emptied while
  // waiting. Back on page 1, an answer left from a later page is passed over.
  const { insights } = (offset > 0 && later) || first;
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
      <RowList label="Insights" texts={insights.map(({ content }) => content)}>
        {insights.map((insight) => (
          <Insight key={insight.id} insight={insight} />
        ))}
      </RowList>
      {error && <ErrorState message={error} onRetry={reload} />}
      <Pager label="insights" page={page} pageCount={pageCount} onChange={setPage} />
    </div>
  );
}

function Insight({ insight }: { insight: DailyInsight }) {
  const { id, flavor, lumoraVoiced, authorModel, insightDate, timestamp, content } = insight;
  // The sources are mounted once they are asked for, and each row keeps its own choice.
  const [areSourcesShown, setAreSourcesShown] = useState(false);
  const remove = () =>
    attempt('The insight was not removed', async () => {
      // Archiving has to finish before the reload, or the fresh answers could still hold the
      // insight.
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
      <LongText text={toPlainText(content)} limit={240} />
      {areSourcesShown && <InsightSources insightId={id} />}
    </NoteRow>
  );
}
