import { lazy, type ReactNode } from 'react';
import type { ProjectEntry } from '../../../shared/projects.js';
import { ownValue } from '../../../shared/records.js';
import { isBuilt } from '../lib/features.js';
import type { ShowToast } from '../lib/toast.js';
import type { TutorialDefinition } from '../tutorials/tutorial.js';

const ApiProvidersView = lazy(async () => ({
  default: (await import('../providers/api-providers-view.js')).ApiProvidersView,
}));
const FlowsView = lazy(async () => ({
  default: (await import('../flows/flows-view.js')).FlowsView,
}));
const HomeView = lazy(async () => ({
  default: (await import('../home/home-view.js')).HomeView,
}));
const LocalModelsView = lazy(async () => ({
  default: (await import('../local-models/local-models-view.js')).LocalModelsView,
}));
const McpServersView = lazy(async () => ({
  default: (await import('../mcp-servers/mcp-servers-view.js')).McpServersView,
}));
const SettingsView = lazy(async () => ({
  default: (await import('../settings/settings-view.js')).SettingsView,
}));
const UsageCostView = lazy(async () => ({
  default: (await import('../usage/usage-cost-view.js')).UsageCostView,
}));

/** What a screen may use of the interface around it. */
export type AppServices = {
  setView: (view: string) => void;
  activeProfileName: string;
  projects: ProjectEntry[];
  currentProjectId: string | null;
  currentGraphId: string | null;
  loadError: string | null;
  fetchAndSetProjects: (preferredId?: string) => Promise<void>;
  refreshProjects: () => Promise<void>;
  selectProject: (projectId: string) => Promise<void>;
  deleteProject: (projectId: string | null) => Promise<void>;
  openCreateProject: () => void;
  flowsSubView: string;
  setFlowsSubView: (subView: string) => void;
  showToast: ShowToast;
  tutorialProgress: { completed: ReadonlySet<string>; isCompleted: (id: string) => boolean };
  startTutorial: (tutorial: TutorialDefinition) => void;
};

type View = (app: AppServices) => ReactNode;

/**
 * The screens that exist, by the id under which navigation, events and agents know them. Each loads its code when it
 * is first shown. A screen that is missing here has no entry in the navigation either.
 */
const VIEWS: Record<string, View> = {
  home: ({ setView, selectProject, ...app }) => (
    <HomeView
      onNavigate={setView}
      hasView={hasView}
      activeProfileName={app.activeProfileName}
      onProjectSelect={(projectId) => {
        void selectProject(projectId);
        setView('flows');
      }}
      onNewProject={app.openCreateProject}
      tutorialProgress={app.tutorialProgress}
      onStartTutorial={app.startTutorial}
    />
  ),
  flows: ({ setView, ...app }) => (
    <FlowsView
      projects={app.projects}
      currentProjectId={app.currentProjectId}
      currentGraphId={app.currentGraphId}
      loadError={app.loadError}
      onReload={() => app.fetchAndSetProjects()}
      onNewProject={app.openCreateProject}
      onSwitchProject={app.selectProject}
      onDeleteProject={app.deleteProject}
      onNavigateToIngestion={() => setView('ingestion')}
      showToast={app.showToast}
      flowsSubView={app.flowsSubView}
      onFlowsSubViewChange={app.setFlowsSubView}
    />
  ),
  settings: ({ showToast }) => <SettingsView showToast={showToast} />,
  apiProviders: ({ showToast }) => <ApiProvidersView showToast={showToast} />,
  mcpServers: ({ showToast }) => <McpServersView showToast={showToast} />,
  usageCost: ({ setView }) => <UsageCostView onBack={() => setView('apiProviders')} />,
  ...(isBuilt('localModels') && {
    localModels: ({ showToast }: AppServices) => <LocalModelsView showToast={showToast} />,
  }),
};

const VIEW_LABELS: Record<string, string> = {
  home: 'Home',
  flows: 'Flows',
  context: 'Context Explorer',
  keystones: 'Keystones',
  documents: 'Documents',
  memos: 'Memos',
  memory: 'Memory',
  contextProfile: 'Profile',
  wayfold: 'Wayfold',
  ingestion: 'Ingestion',
  mcpServers: 'MCP Servers',
  customNodes: 'Custom Nodes',
  dataManagement: 'Data Management',
  exporters: 'Exporters',
  exportClaudeCode: 'Claude Code Export',
  localModels: 'Local Models',
  agentHub: 'Agent Hub',
  scheduledTasks: 'Scheduled Tasks',
  tweets: 'Tweets',
  contentWriting: 'Content Writing',
  tasks: 'Background Tasks',
  archivedMemories: 'Archived Memories',
  notebook: 'Notebook',
  settings: 'Settings',
  apiProviders: 'API Providers',
  usageCost: 'Usage & Cost',
  lumoraIdentity: 'Lumora Identity',
  timeline: 'Timeline',
  todos: 'To-Dos',
  ideas: 'Ideas',
};

export function hasView(id: string): boolean {
  return Object.hasOwn(VIEWS, id);
}

/** The name under which the assistant knows the screen that the user is on. */
export function viewLabel(id: string): string {
  return ownValue(VIEW_LABELS, id) ?? id;
}

/** Nothing for an id that no screen has. */
export function renderView(id: string, app: AppServices): ReactNode {
  return ownValue(VIEWS, id)?.(app);
}
