/*
 * Draws the four cards from which the user starts something on the home screen. The first raises a
 * window event for a new project; the others are made from a table, and a click on one opens the
 * view its row names. All share one card component, which knows nothing of what its click does.
 */
import { Compass, Download, FolderKanban, type LucideIcon, Plus } from 'lucide-react';
import { openView } from '#lib/window/navigation.js';
import { raise } from '#lib/window/window-events.js';

type QuickActionCardProps = { icon: LucideIcon; title: string; description: string; onClick: () => void };

/**
 * `view` is split off as the React key and the navigation target, so it has to be unique. The
 * remaining fields are spread into the card, so their names must match its props.
 */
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
    <div data-tutorial="home-quick-actions" className="grid grid-cols-2 gap-3 @3xl:grid-cols-4">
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

/**
 * Renamed to `Icon` because JSX takes a lower-case tag for an HTML element, not a component.
 */
function QuickActionCard({ icon: Icon, title, description, onClick }: QuickActionCardProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex items-start gap-3 rounded-lg border border-line bg-panel px-4 py-3 text-left transition-colors hover:border-sun/60 hover:bg-raised"
    >
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0 text-sun" />
      <span>
        <span className="block font-semibold">{title}</span>
        <span className="block text-ink-faint text-xs">{description}</span>
      </span>
    </button>
  );
}
