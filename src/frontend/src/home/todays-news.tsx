/*
 * Shows one news digest on the home screen: its day, story count, model and the start of its
 * overview. The summary comes in as a prop, the overview is fetched by the digest's date, and a
 * missed scan is read from the list of digests. Both the heading button and the body open the news
 * view.
 */
import { readLineBreaks } from '#lib/digests/format-digest.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { openView } from '#lib/window/navigation.js';
import { countOf } from '#lib/words/count-of.js';
import { createDateFormat } from '#lib/words/create-date-format.js';
import { formatScheduleTime } from '#lib/words/format-times.js';
import { joinFacts } from '#lib/words/join-facts.js';
import { nameModel } from '#lib/words/model-names.js';
import { toPlainText } from '#shared/markdown/plain-text.js';
import type { NewsDigestAnswer, NewsDigestList, NewsDigestSummary } from '#shared/news/news.js';
import { localDay, toDate } from '#shared/values/local-day.js';

const asDay = createDateFormat({ weekday: 'long', month: 'short', day: 'numeric' });

export function TodaysNews({ digest: { date, storyCount, model } }: { digest: NewsDigestSummary }) {
  const open = () => openView('news');
  const missedAt = useAnswer<NewsDigestList>('/api/news/digests').data?.missedAt;
  const { data } = useAnswer<NewsDigestAnswer>(`/api/news/digests/${encodeURIComponent(date)}`);
  // Markdown becomes plain text, and runs of line breaks shrink to one, so that the four visible
  // lines are not spent on blank ones: "A\n\n\nB" becomes "A\nB". While the digest is absent this
  // is empty, and a fixed sentence is shown instead.
  const overview = toPlainText(readLineBreaks(data?.digest.lumoraOverview?.overview ?? ''))
    .trim()
    .replace(/\n{2,}/g, '\n');
  // Worked out on each draw, so a card left open past midnight changes from "Today's News" to
  // "Latest News" once it is drawn again.
  const isOfToday = date === localDay(Date.now());
  const day = asDay(toDate(date));

  return (
    <Card
      title={isOfToday ? "Today's News" : 'Latest News'}
      actions={
        <Button look="quiet" size="small" className="-my-0.5" onClick={open}>
          View all →
        </Button>
      }
    >
      <button type="button" onClick={open} className="-m-2 block rounded-md p-2 text-left hover:bg-raised/60">
        <span className="text-ink-faint text-sm">
          {joinFacts(day, countOf(storyCount, 'story', 'stories'), model && nameModel(model))}
        </span>
        <span className="mt-1 line-clamp-4 whitespace-pre-line text-ink-soft italic">
          {overview || (isOfToday ? "Open to read today's curated stories." : 'Open to read its stories.')}
        </span>
        {missedAt && (
          <span className="mt-2 block text-sm text-sun">
            The scan of {formatScheduleTime(missedAt)} was missed, as Kestrelbay was closed. Open to make up
            for it.
          </span>
        )}
      </button>
    </Card>
  );
}
