import { readLineBreaks } from '#lib/digests/format-digest.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { openView } from '#lib/window/navigation.js';
import { nameModel } from '#lib/words/model-names.js';
import type { NewsDigestAnswer, NewsDigestSummary } from '#shared/news/news.js';
import { toDate } from '#shared/values/local-day.js';

export function TodaysNews({ digest: { date, storyCount, model } }: { digest: NewsDigestSummary }) {
  const open = () => openView('news');
  const { data } = useAnswer<NewsDigestAnswer>(`/api/news/digests/${encodeURIComponent(date)}`);
  const overview = readLineBreaks(data?.digest.lumoraOverview?.overview ?? '')
    .trim()
    .replace(/\n{2,}/g, '\n');
  const day = toDate(date).toLocaleDateString(undefined, {
    weekday: 'long',
    month: 'short',
    day: 'numeric',
  });

  return (
    <Card
      title="Today's News"
      actions={
        <Button look="quiet" size="small" className="-my-0.5" onClick={open}>
          View all →
        </Button>
      }
    >
      <button type="button" onClick={open} className="-m-2 block rounded-md p-2 text-left hover:bg-raised/60">
        <span className="text-ink-faint text-sm">
          {[day, `${storyCount} ${storyCount === 1 ? 'story' : 'stories'}`, model && nameModel(model)]
            .filter(Boolean)
            .join(' · ')}
        </span>
        <span className="mt-1 line-clamp-4 whitespace-pre-line text-ink-soft italic">
          {overview || "Open to read today's curated stories."}
        </span>
      </button>
    </Card>
  );
}
