/*
 * Lets the user pick one topic from the newest news and trend digests in a dialog. The topics come
 * from useLatestTopics, are shown in a section for each kind, and a click on a row hands the whole
 * topic to onPick. Nothing is remembered here about the choice, and picking does not close the
 * dialog: the parent decides that through open.
 */
import { Link2, Sparkles } from 'lucide-react';
import { Dialog } from '#lib/ui/dialog.js';
import { EmptyState, LoadingState } from '#lib/ui/states.js';
import { countOf } from '#lib/words/count-of.js';
import type { SeedTopic } from './seed-topic.js';
import { useLatestTopics } from './use-latest-topics.js';

/**
 * Further interests are left out without a hint: of five, the first three appear. The topic that
 * is picked still carries all of them.
 */
const INTERESTS_SHOWN = 3;

type TopicSeedPickerProps = {
  open: boolean;
  title?: string;
  onClose: () => void;
  /** The dialog stays open until whoever shows it has done something with the topic. */
  onPick: (topic: SeedTopic) => void;
};

export function TopicSeedPicker(props: TopicSeedPickerProps) {
  const { open, title = 'Pick a topic to seed from', onClose, onPick } = props;
  return (
    <Dialog
      isOpen={open}
      title={title}
      badge={<Sparkles aria-hidden className="size-4 text-sun" />}
      onClose={onClose}
    >
      <LatestTopics onPick={onPick} />
    </Dialog>
  );
}

/**
 * Waits until both kinds have finished loading, so the notice about missing digests cannot flash
 * up while one is still on its way. It appears when neither kind has a topic; one kind alone is
 * enough for the list.
 */
function LatestTopics({ onPick }: Pick<TopicSeedPickerProps, 'onPick'>) {
  const { isLoading, news, trends } = useLatestTopics();
  if (isLoading) return <LoadingState label="Loading latest digests…" />;
  if (news.topics.length + trends.topics.length === 0) {
    return (
      <EmptyState
        title="No recent digests found."
        hint="Run a News or Twitter Trends scan first to populate this picker."
      />
    );
  }
  // Spreading news and trends passes on their date and topics. The count is worded here, since the
  // two kinds use different nouns.
  return (
    <div className="flex flex-col gap-6 pb-5">
      <Topics name="News" {...news} count={countOf(news.topics.length, 'story', 'stories')} onPick={onPick} />
      <Topics
        name="Twitter Trends"
        {...trends}
        count={countOf(trends.topics.length, 'trend')}
        onPick={onPick}
      />
    </div>
  );
}

type TopicsProps = Pick<TopicSeedPickerProps, 'onPick'> & {
  name: string;
  date?: string;
  count: string;
  topics: SeedTopic[];
};

/**
 * A kind without topics disappears together with its heading, as when its digest could not be read
 * while the other one could.
 */
function Topics({ name, date, count, topics, onPick }: TopicsProps) {
  if (topics.length === 0) return null;
  return (
    <section aria-label={name}>
      <h3 className="mb-2 flex justify-between font-medium text-sm">
        <span>
          {name} {date && <span className="font-normal text-ink-faint">· {date}</span>}
        </span>
        <span className="font-normal text-ink-faint text-xs">{count}</span>
      </h3>
      <div className="flex flex-col gap-2">
        {topics.map((topic) => (
          <TopicRow key={topic.composedContent} topic={topic} onPick={() => onPick(topic)} />
        ))}
      </div>
    </section>
  );
}

/**
 * The whole row is one button. Its sources are given as a number and not as links, since HTML does
 * not allow links inside a button. The border colour tells news from Twitter.
 */
function TopicRow({ topic, onPick }: { topic: SeedTopic; onPick: () => void }) {
  const { source, title, whyItMatters, relatedInterests, links } = topic;
  return (
    <button
      type="button"
      onClick={onPick}
      className={`flex flex-col gap-1.5 rounded-md border bg-ground px-3 py-2.5 text-left hover:bg-raised ${source === 'news' ? 'border-gpt/50' : 'border-info/50'}`}
    >
      <span className="font-medium text-sm">{title}</span>
      {whyItMatters && <span className="line-clamp-2 text-ink-soft text-sm">{whyItMatters}</span>}
      <span className="flex flex-wrap items-center gap-1.5 text-ink-faint text-xs">
        {relatedInterests.slice(0, INTERESTS_SHOWN).map((interest) => (
          <span key={interest} className="rounded-full bg-raised px-2 text-ink-soft leading-5">
            {interest}
          </span>
        ))}
        {links.length > 0 && (
          <span className="flex items-center gap-1">
            <Link2 aria-hidden className="size-3.5" /> {countOf(links.length, 'source')}
          </span>
        )}
      </span>
    </button>
  );
}
