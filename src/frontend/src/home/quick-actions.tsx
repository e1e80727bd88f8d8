import { Compass, Download, FolderKanban, type LucideIcon, Plus } from 'lucide-react';
import { openView } from '../lib/navigation.js';
import { raise } from '../lib/window-events.js';

type QuickActionCardProps = { icon: LucideIcon; title: string; description: string; onClick: () => void };

const SCREENS = [
  {
    view: 'projectManager',
    icon: FolderKanban,
    title: 'View Projects',
    description: 'Browse, organize, and reopen your projects',
  },
  {
    view: 'ingestion',
    icon: Download,
    title: 'Import Data',
    description: 'Import documents or conversation archives',
  },
  {
    view: 'context',
    icon: Compass,
    title: 'Explore Context',
    description: 'Navigate and search your 3D memory galaxy',
  },
];

export function QuickActions() {
  return (
    <div data-tutorial="home-quick-actions" className="grid auto-cols-fr grid-flow-col gap-4">
      <QuickActionCard
        icon={Plus}
        title="New Project"
        description="Create a new conversational flow project"
        onClick={() => raise('kestrelbay:new-project')}
      />
      {SCREENS.map(({ view, ...card }) => (
        <QuickActionCard key={view} {...card} onClick={() => openView(view)} />
      ))}
    </div>
  );
}

function QuickActionCard({ icon: Icon, title, description, onClick }: QuickActionCardProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex flex-col items-start rounded-lg border border-line bg-panel p-5 text-left transition-colors hover:border-sun/60 hover:bg-raised"
    >
      <span className="rounded-full bg-sun/10 p-2.5">
        <Icon aria-hidden className="size-5 text-sun" />
      </span>
      <span className="mt-3 font-semibold">{title}</span>
      <span className="mt-0.5 text-ink-faint text-sm">{description}</span>
    </button>
  );
}
