import { useState } from 'react';
import type { TweetSource, TweetSourceAnswer, TweetSourceList } from '../../../../shared/tweet-drafts.js';
import { sendJson } from '../../lib/api.js';
import { confirm } from '../../lib/confirm.js';
import { explainFailure } from '../../lib/explain-failure.js';
import { showToast } from '../../lib/toast.js';
import { setAnswer, useAnswer } from '../../lib/use-answer.js';
import type { SeedTopic } from '../../topics/seed-topic.js';
import { TWEET_DRAFTS } from '../use-tweets-profile.js';

const PATH = `${TWEET_DRAFTS}/sources`;

/** What drafts may start from, and the ways in which more of it comes. */
export function useTweetSources() {
  const { data } = useAnswer<TweetSourceList>(PATH);
  const [adding, setAdding] = useState<'source' | 'topic' | null>(null);
  const [error, setError] = useState<string | null>(null);

  const change = (update: (sources: TweetSource[]) => TweetSource[]) =>
    setAnswer<TweetSourceList>(PATH, (known) => ({ sources: update(known?.sources ?? []) }));

  /** Gives whether the source is in the list now. */
  async function add(path: string, body: object, describe: (answer: TweetSourceAnswer) => string) {
    const answer = await sendJson<TweetSourceAnswer>('POST', path, body);
    if (!answer.wasExisting) change((sources) => [answer.source, ...sources]);
    showToast(describe(answer));
  }

  async function addWritten(work: () => Promise<void>, failure: string): Promise<boolean> {
    if (adding) return false;
    setAdding('source');
    setError(null);
    try {
      await work();
      return true;
    } catch (error) {
      setError(explainFailure(error, failure));
      return false;
    } finally {
      setAdding(null);
    }
  }

  return {
    sources: data?.sources ?? [],
    adding,
    error,
    addTextSource: (content: string, label: string) =>
      addWritten(
        () =>
          add(PATH, { content, label }, ({ wasExisting }) =>
            wasExisting ? 'Already in sources — using existing entry' : 'Source added',
          ),
        'Add failed (HTTP {status})',
      ),
    addUrlSource: (url: string, label: string) =>
      addWritten(
        () =>
          add(`${PATH}/from-url`, { url, label }, ({ wasExisting, source }) => {
            if (wasExisting) return 'That URL is already in your sources';
            return source.type === 'tweet_url' ? 'Tweet source added' : 'URL source added';
          }),
        'Fetch failed (HTTP {status})',
      ),
    /** Gives whether the topic is a source now. */
    async addTopicAsSource(topic: SeedTopic): Promise<boolean> {
      if (adding) return false;
      setAdding('topic');
      const kind = topic.source === 'news' ? 'news story' : 'trend';
      try {
        const body = { content: topic.composedContent, label: topic.composedLabel };
        await add(PATH, body, ({ wasExisting }) =>
          wasExisting ? `That ${kind} is already in your sources` : `Added ${kind} as source`,
        );
        return true;
      } catch (error) {
        showToast(explainFailure(error, 'Add failed (HTTP {status})'), 5000, 'error');
        return false;
      } finally {
        setAdding(null);
      }
    },
    async toggleSource({ id }: TweetSource, enabled: boolean): Promise<void> {
      const show = (isOn: boolean) =>
        change((sources) => sources.map((each) => (each.id === id ? { ...each, enabled: isOn } : each)));
      show(enabled);
      try {
        await sendJson('PATCH', `${PATH}/${encodeURIComponent(id)}`, { enabled });
      } catch (error) {
        show(!enabled);
        showToast(explainFailure(error, 'Toggle failed (HTTP {status})'), 5000, 'error');
      }
    },
    async deleteSource({ id, label }: TweetSource): Promise<void> {
      const isRemoved = await confirm({
        title: `Remove source "${label}" from your list?`,
        message: "This won't affect any drafts already generated from it.",
        confirmLabel: 'Remove',
        isDestructive: true,
        work: () => sendJson('DELETE', `${PATH}/${encodeURIComponent(id)}`),
      });
      if (!isRemoved) return;
      change((sources) => sources.filter((each) => each.id !== id));
      showToast('Source removed');
    },
  };
}
