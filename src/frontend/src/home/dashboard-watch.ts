import { loadAnswer } from '#lib/server/use-answer.js';
import type { DreamSettings } from '#shared/memory/dream-cycle.js';
import type { NewsDigestList } from '#shared/news/news.js';

type Watched = { id: string; read: () => Promise<string | null | undefined> };

/** What changes the dashboard while nobody touches the window. */
const WATCHED: Watched[] = [
  {
    id: 'dreams',
    async read() {
      const { lastRunAt } = await loadAnswer<DreamSettings>('/api/jobs/dream/settings');
      return lastRunAt;
    },
  },
  {
    id: 'news',
    async read() {
      const [newest] = (await loadAnswer<NewsDigestList>('/api/news/digests')).digests;
      return newest && `${newest.date}:${newest.ranAt ?? ''}`;
    },
  },
];

/** Each call looks whether the day has changed, a nightly run has ended or a news digest has come. */
export function createDashboardWatch(onChange: () => void) {
  let day = new Date().toDateString();
  const seen = new Map<string, string | null | undefined>();

  return async function look(): Promise<void> {
    const today = new Date().toDateString();
    if (today !== day) onChange();
    day = today;
    for (const { id, read } of WATCHED) {
      try {
        const value = await read();
        const isFirstLook = !seen.has(id);
        if (!isFirstLook && (!value || value === seen.get(id))) continue;
        seen.set(id, value);
        if (!isFirstLook) onChange();
      } catch {
        // The next look may succeed.
      }
    }
  };
}
