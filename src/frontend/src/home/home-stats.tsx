import { openView } from '#lib/window/navigation.js';
import type { Dashboard } from './dashboard.js';

type Count = {
  label: string;
  /** Where what is counted can be seen. */
  view: string;
  count: (dashboard: Dashboard) => number | undefined;
};

const COUNTS: Count[] = [
  { label: 'Memories', view: 'context', count: ({ memory }) => memory?.liveEntries },
  { label: 'Memos', view: 'memos', count: ({ memory }) => memory?.memoCount },
  { label: 'Sources', view: 'ingestion', count: ({ memory }) => memory?.sources.length },
  { label: 'Projects', view: 'projectManager', count: ({ projects }) => projects?.length },
  { label: 'Keystones', view: 'keystones', count: ({ keystones }) => keystones?.approved.length },
  {
    label: 'Notebook Pages',
    view: 'notebook',
    count: ({ notebookPageCount }) => notebookPageCount ?? undefined,
  },
];

/** How the archive grows, in one quiet line; each figure leads to what it counts. */
export function HomeStats({ dashboard }: { dashboard: Dashboard }) {
  return (
    <dl data-tutorial="home-stats-bar" className="flex flex-wrap gap-x-2 gap-y-1 text-ink-faint text-sm">
      {COUNTS.map(({ label, view, count }) => (
        <div
          key={label}
          className="relative flex flex-row-reverse items-baseline gap-1.5 rounded-md px-2 py-1 first:-ml-2 hover:bg-raised"
        >
          <dt>
            <button
              type="button"
              onClick={() => openView(view)}
              className="outline-none after:absolute after:inset-0 after:rounded-md focus-visible:after:outline-2 focus-visible:after:outline-sun"
            >
              {label}
            </button>
          </dt>
          {/* A zero would tell the owner of a full archive that it is gone. */}
          <dd className="text-ink-soft tabular-nums">{count(dashboard)?.toLocaleString() ?? '–'}</dd>
        </div>
      ))}
    </dl>
  );
}
