import { type ComponentType, type ReactNode, useEffect, useState } from 'react';
import { askAhead } from '#lib/server/use-answer.js';
import { LoadingState } from '#lib/ui/states.js';
import type { ViewId } from '#shared/application/view-ids.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { conversationsPath } from '../explorer/conversations/conversations-path.js';

type View = {
  /** The name under which the assistant knows the screen. */
  label: string;
  /** Loads the screen's code when it is first shown. */
  load: () => Promise<ComponentType>;
};

/**
 * All screens, by the id under which navigation, events and agents know them. A screen takes no properties: what it
 * needs of the interface around it, it imports.
 */
const VIEWS: Record<ViewId, View> = {
  agentHub: {
    label: 'Agent Hub',
    load: async () => (await import('../agent-hub/agent-hub-view.js')).AgentHubView,
  },
  apiProviders: {
    label: 'API Providers',
    load: async () => (await import('../providers/api-providers-view.js')).ApiProvidersView,
  },
  archivedMemories: {
    label: 'Archived Memories',
    load: async () => (await import('../archived-memories/archived-memories-view.js')).ArchivedMemoriesView,
  },
  bio: {
    label: 'Bio',
    load: async () => (await import('../writing/bio/bio-view.js')).BioView,
  },
  bookClub: {
    label: 'Book Club',
    load: async () => (await import('../book-club/book-club-view.js')).BookClubView,
  },
  contentWriting: {
    label: 'Content Writing',
    load: async () => (await import('../writing/writing-view.js')).WritingView,
  },
  context: {
    label: 'Context Explorer',
    load: async () => {
      // After years of use, this answer takes longer than all else.
      askAhead(conversationsPath());
      import('../explorer/scene/load-map.js').then(
        ({ loadMapAhead }) => loadMapAhead(),
        () => {},
      );
      return (await import('../explorer/context-explorer.js')).ContextExplorer;
    },
  },
  contextProfile: {
    label: 'Profile',
    load: async () => (await import('../profile/context-profile-view.js')).ContextProfileView,
  },
  converters: {
    label: 'Converters',
    load: async () => (await import('../converters/converters-view.js')).ConvertersView,
  },
  customNodes: {
    label: 'Custom Nodes',
    load: async () => (await import('../custom-nodes/custom-nodes-view.js')).CustomNodesView,
  },
  dataManagement: {
    label: 'Data Management',
    load: async () => {
      // All files are looked at for this answer, and for that of the media library.
      askAhead('/api/data/categories');
      return (await import('../data-management/data-management-view.js')).DataManagementView;
    },
  },
  documents: {
    label: 'Documents',
    load: async () => (await import('../explorer/documents/documents-view.js')).DocumentsView,
  },
  exportClaudeCode: {
    label: 'Claude Code Export',
    load: async () => (await import('../claude-code-export/claude-code-export-view.js')).ClaudeCodeExportView,
  },
  exporters: {
    label: 'Exporters',
    load: async () => (await import('../exporters/exporters-view.js')).ExportersView,
  },
  flows: {
    label: 'Flows',
    load: async () => (await import('../flows/flows-view.js')).FlowsView,
  },
  home: {
    label: 'Home',
    load: async () => (await import('../home/home-view.js')).HomeView,
  },
  ideas: {
    label: 'Ideas',
    load: async () => (await import('../ideas/ideas-view.js')).IdeasView,
  },
  ikigai: {
    label: 'Ikigai',
    load: async () => (await import('../ikigai/ikigai-view.js')).IkigaiView,
  },
  ingestion: {
    label: 'Import',
    load: async () => (await import('../imports/ingestion-view.js')).IngestionView,
  },
  interests: {
    label: 'Interests',
    load: async () => (await import('../interests/interests-view.js')).InterestsView,
  },
  keystones: {
    label: 'Keystones',
    load: async () => (await import('../explorer/keystones/keystones-view.js')).KeystonesView,
  },
  localModels: {
    label: 'Local Models',
    load: async () => {
      // With a graphics card, the engine starts for this answer, which takes most of a second.
      askAhead('/api/local-models/status');
      return (await import('../local-models/local-models-view.js')).LocalModelsView;
    },
  },
  lumoraIdentity: {
    label: 'Lumora Identity',
    load: async () => (await import('../lumora/identity/lumora-identity-view.js')).LumoraIdentityView,
  },
  mcpServers: {
    label: 'MCP Servers',
    load: async () => (await import('../mcp-servers/mcp-servers-view.js')).McpServersView,
  },
  mediaLibrary: {
    label: 'Media Library',
    load: async () => {
      askAhead('/api/media/library');
      return (await import('../media-library/media-library-view.js')).MediaLibraryView;
    },
  },
  memos: {
    label: 'Memos',
    load: async () => (await import('../explorer/memos/memos-view.js')).MemosView,
  },
  mobileSync: {
    label: 'Mobile Sync',
    load: async () => (await import('../mobile-sync/mobile-sync-view.js')).MobileSyncView,
  },
  news: {
    label: 'News',
    load: async () => (await import('../news/news-view.js')).NewsView,
  },
  notebook: {
    label: 'Notebook',
    load: async () => (await import('../notebook/notebook-view.js')).NotebookView,
  },
  projectManager: {
    label: 'Projects',
    load: async () => (await import('../projects/manager/project-manager-view.js')).ProjectManagerView,
  },
  scheduledTasks: {
    label: 'Scheduled Tasks',
    load: async () => (await import('../scheduled-tasks/scheduled-tasks-view.js')).ScheduledTasksView,
  },
  settings: {
    label: 'Settings',
    load: async () => (await import('../settings/settings-view.js')).SettingsView,
  },
  tasks: {
    label: 'Background Tasks',
    load: async () => (await import('../background-tasks/background-tasks-view.js')).BackgroundTasksView,
  },
  timeline: {
    label: 'Timeline',
    load: async () => (await import('../timeline/timeline-view.js')).TimelineView,
  },
  todos: {
    label: 'To-Dos',
    load: async () => (await import('../todos/todos-view.js')).TodosView,
  },
  tweets: {
    label: 'Tweets',
    load: async () => (await import('../tweets/tweets-view.js')).TweetsView,
  },
  twitterTrends: {
    label: 'Twitter Trends',
    load: async () => (await import('../twitter-trends/twitter-trends-view.js')).TwitterTrendsView,
  },
  usageCost: {
    label: 'Usage & Cost',
    load: async () => (await import('../usage/usage-cost-view.js')).UsageCostView,
  },
  wayfold: {
    label: 'Wayfold',
    load: async () => (await import('../profile/wayfold-view.js')).WayfoldView,
  },
};

/** Who moves on sooner is only passing by. */
const REST_MS = 60;

/** The screens whose code is there. */
const loaded = new Map<string, ComponentType>();
let resting: ReturnType<typeof setTimeout> | undefined;

export function hasView(id: string): boolean {
  return ownValue(VIEWS, id) !== undefined;
}

/** The name under which the assistant knows the screen that the user is on. */
export function viewLabel(id: string): string {
  return ownValue(VIEWS, id)?.label ?? id;
}

/** Fetches what a screen needs while the pointer or the keyboard still rests on its entry. */
export function loadViewAhead(id: string): void {
  clearTimeout(resting);
  const view = ownValue(VIEWS, id);
  if (!view || loaded.has(id)) return;
  // Whoever opens the screen is told what went wrong.
  resting = setTimeout(() => void loadScreen(id, view).catch(() => {}), REST_MS);
}

async function loadScreen(id: string, { load }: View): Promise<ComponentType> {
  const screen = await load();
  loaded.set(id, screen);
  return screen;
}

/** Nothing for an id that no screen has. */
export function renderView(id: string): ReactNode {
  const view = ownValue(VIEWS, id);
  return view && <LoadedView key={id} id={id} view={view} />;
}

/** React's own `lazy` would keep a screen back for 300 ms once it has shown a sign of loading. */
function LoadedView({ id, view }: { id: string; view: View }) {
  const [Screen, setScreen] = useState(() => loaded.get(id));
  useEffect(() => {
    if (Screen) return;
    loadScreen(id, view).then(
      (screen) => setScreen(() => screen),
      // The boundary around the screens tells of it.
      (error) =>
        setScreen(() => {
          throw error;
        }),
    );
  }, [Screen, id, view]);
  return Screen ? <Screen /> : <LoadingState />;
}
