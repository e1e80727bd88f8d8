import {
  BrainCircuit,
  FolderKanban,
  Library,
  type LucideIcon,
  NotebookText,
  Star,
  StickyNote,
} from 'lucide-react';
import type { Dashboard } from './dashboard.js';

type Count = {
  label: string;
  icon: LucideIcon;
  count: (dashboard: Dashboard) => number | undefined;
};

const COUNTS: Count[] = [
  { label: 'Memories', icon: BrainCircuit, count: ({ memory }) => memory?.contentEntries },
  { label: 'Memos', icon: StickyNote, count: ({ memory }) => memory?.memoCount },
  { label: 'Sources', icon: Library, count: ({ memory }) => memory?.sources.length },
  { label: 'Projects', icon: FolderKanban, count: ({ projects }) => projects?.length },
  {
    label: 'Keystones',
    icon: Star,
    count: ({ keystones }) => keystones?.approved.length,
  },
  {
    label: 'Notebook Pages',
    icon: NotebookText,
    count: ({ notebookPageCount }) => notebookPageCount ?? undefined,
  },
];

export function HomeStats({ dashboard }: { dashboard: Dashboard }) {
  return (
    <dl data-tutorial="home-stats-bar" className="grid auto-cols-fr grid-flow-col gap-3 @5xl:gap-4">
      {COUNTS.map(({ label, icon: Icon, count }) => (
        <div
          key={label}
          className="flex flex-col justify-between rounded-lg border border-line bg-panel px-3 py-3 @5xl:px-4"
        >
          <dt className="flex items-center gap-2 text-ink-faint text-xs uppercase">
            <Icon aria-hidden className="size-4 shrink-0" />
            {label}
          </dt>
          {/* A zero would tell the owner of a full archive that it is gone. */}
          <dd className="mt-1 font-semibold text-xl tabular-nums">
            {count(dashboard)?.toLocaleString() ?? '–'}
          </dd>
        </div>
      ))}
    </dl>
  );
}
