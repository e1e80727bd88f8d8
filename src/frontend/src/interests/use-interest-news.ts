import { useAnswer } from '#lib/server/use-answer.js';
import type { NewsMention, NewsMentions } from '#shared/news/news.js';

const FRESH_FOR_MS = 60_000;

/** What the news of the last weeks have told on an interest, newest first; null while that is not known. */
export function useInterestNews(id: string): NewsMention[] | null {
  const { data } = useAnswer<NewsMentions>('/api/news/stories', { freshForMs: FRESH_FOR_MS });
  return data?.stories.filter(({ interestIds }) => interestIds.includes(id)) ?? null;
}
