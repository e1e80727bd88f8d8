import { useAnswer } from '#lib/server/use-answer.js';
import { openView } from '#lib/window/navigation.js';
import type { ProvidersAnswer } from '#shared/models/provider-health.js';
import type { NewsStory } from '#shared/news/news.js';
import { OPTIONAL_SERVICES } from '../providers/optional-services.js';

/** Told once, before anybody presses "Go deeper" in vain: many pages let no program read them. */
export function KeyHint({ stories }: { stories: NewsStory[] }) {
  const { data } = useAnswer<ProvidersAnswer>('/api/health/providers');
  const isAllRead = stories.every(({ sources = [] }) => sources.every(({ deepRead }) => deepRead));
  if (isAllRead || data?.optional.tavily?.hasKey !== false) return null;
  return (
    // A failure above it says the same.
    <p className="mt-3 text-ink-faint text-xs group-has-[[role=alert]]/lead:hidden">
      For some pages, “Go deeper” needs{' '}
      <button
        type="button"
        className="text-ink-soft underline underline-offset-2 hover:text-ink"
        onClick={() => openView('apiProviders', OPTIONAL_SERVICES)}
      >
        a search key
      </button>
      .
    </p>
  );
}
