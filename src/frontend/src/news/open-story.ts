import { openView, useNavigation } from '#lib/window/navigation.js';
import type { NewsMention } from '#shared/news/news.js';

/** Leads to the story in the news of its day. */
export function openStory({ date, title }: Pick<NewsMention, 'date' | 'title'>): void {
  openView('news', `${date} ${title}`);
}

/** The day and the story that the user was led to, if any. */
export function useWantedStory(): { date: string | null; title: string } {
  const wanted = useNavigation(({ initialSection }) => initialSection) ?? '';
  const [, date = null, title = ''] = /^(\S+) ?(.*)$/s.exec(wanted) ?? [];
  return { date, title };
}
