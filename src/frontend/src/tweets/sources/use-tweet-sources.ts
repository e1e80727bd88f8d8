/*
 * Keeps the list of sources on screen in step with the server. The hook reads one shown answer
 * under `PATH`; its actions send their request and then edit that same answer in place instead of
 * loading the list anew. Adding runs through two separate sets of attempts: one for texts and
 * URLs, which reports to `error`, and one for topics, with its own busy state. Toggling hands the
 * change and its request to `saveShown` together, while deleting edits the list only after the
 * confirmed request.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { saveShown, useShownAnswer } from '#lib/server/save-shown.js';
import { setAnswer } from '#lib/server/use-answer.js';
import { toastFailure, useAttempts } from '#lib/server/use-attempts.js';
import { confirm } from '#lib/window/confirm.js';
import { showToast } from '#lib/window/toast.js';
import type { TweetSource, TweetSourceAnswer, TweetSourceList } from '#shared/writing/tweet-drafts.js';
import type { SeedTopic } from '../../topics/seed-topic.js';
import { tellCut } from '../../writing/sources/tell-cut.js';
import { TWEET_DRAFTS } from '../use-tweets-profile.js';

const PATH = `${TWEET_DRAFTS}/sources`;

/** What drafts may start from, and the ways in which more of it comes. */
export function useTweetSources() {
  const { data } = useShownAnswer<TweetSourceList>(PATH);
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  // The picker of topics covers the error line.
  const topics = useAttempts();

  // Edits the shown list without a request. If no list is known yet, the update starts from an
  // empty array.
  const change = (update: (sources: TweetSource[]) => TweetSource[]) =>
    setAnswer<TweetSourceList>(PATH, (known) => ({ sources: update(known?.sources ?? []) }));

  /** Gives whether the source is in the list now. */
  async function add(path: string, body: object, describe: (answer: TweetSourceAnswer) => string) {
    const answer = await sendJson<TweetSourceAnswer>('POST', path, body);
    // A duplicate comes back as the entry that the list has already. Putting it in front again
    // would show it twice under the same id.
    if (!answer.wasExisting) change((sources) => [answer.source, ...sources]);
    showToast(describe(answer));
    const { source, truncated } = answer;
    // Stands outside the check for duplicates, so a cut text is told about for an existing entry
    // too.
    if (truncated) tellCut(source.label, source.content);
  }

  return {
    sources: data?.sources ?? [],
    isAddingSource: isRunning(),
    isAddingTopic: topics.isRunning(),
    error,
    addTextSource: (content: string, label: string) =>
      attempt({ otherwise: 'Add failed (HTTP {status})' }, () =>
        add(PATH, { content, label }, ({ wasExisting }) =>
          wasExisting ? 'Already in sources — using existing entry' : 'Source added',
        ),
      ),
    addUrlSource: (url: string, label: string) =>
      attempt({ otherwise: 'Fetch failed (HTTP {status})' }, () =>
        add(`${PATH}/from-url`, { url, label }, ({ wasExisting, source }) => {
          // The type in the answer decides the wording, not the URL as typed: `tweet_url` is told
          // as a tweet, any other type as a URL.
          if (wasExisting) return 'That URL is already in your sources';
          return source.type === 'tweet_url' ? 'Tweet source added' : 'URL source added';
        }),
      ),
    /** Gives whether the topic is a source now. */
    addTopicAsSource(topic: SeedTopic): Promise<boolean> {
      const kind = topic.source === 'news' ? 'news story' : 'trend';
      // Goes out as pasted text does, with nothing but content and label; the kind of topic only
      // shapes the toast.
      const body = { content: topic.composedContent, label: topic.composedLabel };
      return topics.attempt({ otherwise: 'Add failed (HTTP {status})' }, () =>
        add(PATH, body, ({ wasExisting }) =>
          wasExisting ? `That ${kind} is already in your sources` : `Added ${kind} as source`,
        ),
      );
    },
    async toggleSource({ id }: TweetSource, enabled: boolean): Promise<void> {
      // Copies the one source that changes and keeps the other objects. An id that is not in the
      // list changes nothing.
      const toggled = ({ sources }: TweetSourceList) => ({
        sources: sources.map((each) => (each.id === id ? { ...each, enabled } : each)),
      });
      try {
        await saveShown(PATH, toggled, () =>
          sendJson('PATCH', `${PATH}/${encodeURIComponent(id)}`, { enabled }),
        );
      } catch (error) {
        // A failure ends here as a toast and does not reach `error`. The promise resolves either
        // way, so a caller cannot learn from it whether the change was saved.
        toastFailure(error, { otherwise: 'Toggle failed (HTTP {status})' });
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
      // Filters the list as it is known at this moment, so a source added while the dialog was
      // open is kept.
      change((sources) => sources.filter((each) => each.id !== id));
      showToast('Source removed');
    },
  };
}
