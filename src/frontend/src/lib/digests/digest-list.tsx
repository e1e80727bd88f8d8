import { type ReactNode, useState } from 'react';
import { classNames } from '../ui/class-names.js';
import { RefreshButton } from '../ui/refresh-button.js';
import { RelativeTime } from '../ui/relative-time.js';
import { ShowMore } from '../ui/show-more.js';
import { formatDigestAge } from '../words/format-times.js';
import { joinFacts } from '../words/join-facts.js';
import { nameModel } from '../words/model-names.js';

const STEP = 10;

/** What the list shows of a digest. */
export type ListedDigest = {
  key: string;
  date: string;
  /** The day of the digest, or its time where the day has several digests. */
  name: string;
  /** Stands above the first digest of a day that has several. */
  heading?: ReactNode;
  /** What the digest holds, as in "5 stories". */
  counts: string[];
  model: string | null;
  ranAt: string | null;
  headlines: readonly string[];
};

type DigestListProps = {
  label: string;
  /** How many digests there are, in words. */
  summary: string;
  digests: readonly ListedDigest[];
  /** The digest that is open beside the list. */
  openKey: string | undefined;
  onOpen: (key: string) => void;
  onReload: () => Promise<unknown>;
};

/** All digests, the newest first. */
export function DigestList({ label, summary, digests, openKey, onOpen, onReload }: DigestListProps) {
  const [count, setCount] = useState(STEP);
  return (
    <section aria-label={label}>
      <div className="flex items-center justify-between border-line border-b pb-1 text-ink-soft text-sm">
        {summary}
        <RefreshButton onClick={onReload} />
      </div>
      <ul>
        {digests.slice(0, count).map(({ heading, ...digest }) => (
          <li key={digest.key}>
            {heading}
            <DigestButton digest={digest} isOpen={digest.key === openKey} onOpen={() => onOpen(digest.key)} />
          </li>
        ))}
      </ul>
      <ShowMore
        shown={Math.min(count, digests.length)}
        total={digests.length}
        onMore={() => setCount(count + STEP)}
      />
    </section>
  );
}

type DigestButtonProps = { digest: ListedDigest; isOpen: boolean; onOpen: () => void };

function DigestButton({ digest, isOpen, onOpen }: DigestButtonProps) {
  const { date, name, counts, model, ranAt, headlines } = digest;
  return (
    <button
      type="button"
      aria-current={isOpen || undefined}
      onClick={onOpen}
      className={classNames(
        'w-full border-line border-b border-l-2 px-3 py-2.5 text-left hover:bg-raised/50',
        isOpen ? 'border-l-sun' : 'border-l-transparent',
      )}
    >
      <span className="flex items-baseline gap-2">
        <time dateTime={date} title={date} className="flex-1 font-medium">
          {name}
        </time>
        <span className="text-ink-soft text-sm">{counts[0]}</span>
      </span>
      <span className="mt-0.5 line-clamp-2 text-ink-soft text-sm">{joinFacts(...headlines)}</span>
      <span className="mt-0.5 flex flex-wrap gap-x-3 text-ink-faint text-xs">
        <RelativeTime time={ranAt} format={formatDigestAge} />
        {counts.slice(1).map((count) => (
          <span key={count}>{count}</span>
        ))}
        {model && <span title={model}>{nameModel(model)}</span>}
      </span>
    </button>
  );
}
