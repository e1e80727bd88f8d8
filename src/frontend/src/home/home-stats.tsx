import {
  BrainCircuit,
  FolderKanban,
  Library,
  type LucideIcon,
  NotebookText,
  Star,
  StickyNote,
} from 'lucide-react';
import { Counts } from '../lib/ui/counts.js';
import type { Dashboard } from './dashboard.js';

type Count = {
  label: string;
  icon: LucideIcon;
  count: (dashboard: Dashboard) => number | undefined;
};

const COUNTS: Count[] = [
  { label: 'Memories', icon: BrainCircuit, count: ({ memory }) => memory?.liveEntries },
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
  const counts = COUNTS.map(({ label, icon, count }) => {
    // A zero would tell the owner of a full archive that it is gone.
    return { label, icon, value: count(dashboard)?.toLocaleString() ?? '–' };
  });
  return <Counts data-tutorial="home-stats-bar" counts={counts} />;
}
