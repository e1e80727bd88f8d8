/*
 * Defines the onboarding checklist as data: titled sections of entries, each with its text, the
 * screen it belongs to and a test for whether it is done. The tests are plain functions over
 * OnboardingStats, so progress is derived from what exists and not ticked off by hand. Where the
 * dashboard data do not show that something was done, the test reads an onboarding flag instead.
 * Many dashboard values can be absent, and the tests then answer false, so an entry counts as open
 * until the data prove otherwise.
 */
import { raise } from '#lib/window/window-events.js';
import { JOB_NAMES } from '#shared/jobs/job-names.js';
import { openLumoraChat } from '../../lumora/chat/panel-open.js';
import type { Dashboard } from '../dashboard.js';
import { CHAT_EXPORTS, type ChecklistSubtask } from './chat-exports.js';
import { isOnboardingFlagSet, ONBOARDING_KEYS } from './onboarding-flags.js';

/**
 * The dashboard data plus the ids of finished tutorials, so that a single argument serves every
 * test.
 */
export type OnboardingStats = Dashboard & { completedTutorials: ReadonlySet<string> };

/**
 * An entry as it is declared here. It holds no completed state, which has to be worked out by
 * calling isDone with current stats.
 */
type ChecklistEntry = {
  id: string;
  title: string;
  description: string;
  /** The screen on which it is done. */
  view: string;
  /** Where it begins otherwise than by opening the screen. */
  begin?: () => void;
  /**
   * Smaller steps with their own instructions. They have no test, so they do not affect whether
   * the entry is done.
   */
  subtasks?: ChecklistSubtask[];
  /**
   * Must return a real boolean, which is why counts and optional values are wrapped in Boolean
   * below.
   */
  isDone: (stats: OnboardingStats) => boolean;
};

/**
 * Source names that count as an imported chat history. They must be in lower case, because the
 * test lowers the name of a source before it looks here.
 */
const CHAT_ARCHIVES = ['claude', 'chatgpt', 'gemini', 'cursor', 'gpt'];

/** All that there is to try. Features add an entry here with the first screen that needs explaining. */
export const CHECKLIST_SECTIONS: { title: string; items: ChecklistEntry[] }[] = [
  {
    title: 'Start Here — no API key needed',
    items: [
      {
        id: 'profile-name',
        title: 'Set up your profile',
        description: 'Tell your AI assistants who you are so they can personalize conversations',
        view: 'contextProfile',
        // An empty name counts as not set, just like a missing one.
        isDone: ({ userName }) => Boolean(userName),
      },
      {
        id: 'add-keystones',
        title: 'Add or import keystone memories',
        description: 'Keystones are core facts about you that persist across all conversations',
        view: 'keystones',
        // Pending keystones count as well: with none approved and two pending the entry is done.
        // Before the keystones are known, both sides are undefined and the result is false.
        isDone: ({ keystones }) => Boolean(keystones?.approved.length || keystones?.pending.length),
      },
      {
        id: 'visit-context-galaxy',
        title: 'Visit your Context Galaxy',
        description: 'Navigate your 3D memory universe to see how your knowledge connects',
        view: 'context',
        // Ignores the stats and reads the flag at the moment of the call. The result can thus
        // change while the stats stay the same, so a caller that keeps it must ask again after a
        // flag is set.
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.VISITED_CONTEXT),
      },
    ],
  },
  {
    title: 'Connect a Model',
    items: [
      {
        id: 'connect-provider',
        title: 'Connect an AI provider or download a local model',
        description:
          'When you are ready to talk to a model: add an API key (OpenAI, Anthropic, Google, or Grok), or download a local GGUF model to stay entirely offline. Memory and search already work without this.',
        view: 'apiProviders',
        // Either way is enough: one key with a truthy value or a local model. Missing apiKeys
        // become an empty object, so that Object.values does not throw and the local model still
        // decides.
        isDone: ({ apiKeys, has }) => Object.values(apiKeys ?? {}).some(Boolean) || has.localModels,
      },
      {
        id: 'tutorial-system-setup',
        title: 'Complete the System Setup tutorial',
        description: 'Take a guided tour of the interface and learn how to connect AI providers',
        view: 'home',
        // The tutorial's id lacks the 'tutorial-' prefix of the entry's id. It has to equal the
        // string in completedTutorials, or the entry stays open.
        isDone: ({ completedTutorials }) => completedTutorials.has('system-setup'),
      },
      {
        id: 'choose-background-processing',
        title: 'Choose how background processing runs',
        description:
          'Kestrelbay builds memory in the background. Pick a free local model, or allow it to use your cloud API key — its work at night spends nothing until you decide.',
        view: 'tasks',
        // A choice leaves no trace in the stats used here, so only the flag closes this entry.
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.BACKGROUND_PROCESSING_CHOSEN),
      },
    ],
  },
  {
    title: 'Getting Started',
    items: [
      {
        id: 'create-project',
        title: 'Create your first project',
        description: 'Start a conversational flow project on the visual canvas',
        view: 'flows',
        // Raises a window event, so the entry begins with a new project and not merely with the
        // flows screen. The arrow function delays the event until begin is called; without it the
        // event would be raised while this module loads.
        begin: () => raise('kestrelbay:new-project'),
        // Any existing project will do, however it was created. An empty list and a missing one
        // both give false.
        isDone: ({ projects }) => Boolean(projects?.length),
      },
      {
        id: 'first-conversation',
        title: 'Have your first canvas conversation',
        description: 'Send a message to an AI model on the Flows canvas and get a response',
        view: 'flows',
        // Having a project does not close this entry; it depends on its own flag.
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.FIRST_CONVERSATION),
      },
      {
        id: 'first-lumora-chat',
        title: 'Chat with Lumora',
        description:
          'Open the global Lumora overlay (top-right button or Ctrl/Cmd+H) and ask anything — your AI companion across every view',
        view: 'home',
        begin: openLumoraChat,
        // Taken from the stats and not from a flag, unlike the canvas conversation above.
        isDone: ({ has }) => has.lumoraChats,
      },
      {
        id: 'tutorial-getting-started',
        title: 'Complete the Getting Started tutorial',
        description: 'Learn how to create projects and have your first AI conversation',
        view: 'flows',
        isDone: ({ completedTutorials }) => completedTutorials.has('getting-started'),
      },
    ],
  },
  {
    title: 'Build Your Knowledge',
    items: [
      {
        id: 'import-conversations',
        title: 'Import conversation history',
        description: 'Bring in your ChatGPT, Claude, or Gemini conversation archives',
        view: 'ingestion',
        subtasks: CHAT_EXPORTS,
        // One matching source is enough. The comparison ignores case but needs the whole name:
        // 'ChatGPT' becomes 'chatgpt' and matches, while 'chatgpt-export' would not. A new kind of
        // archive has to be added to CHAT_ARCHIVES before its import closes this entry.
        isDone: ({ memory }) =>
          Boolean(memory?.sources.some((source) => CHAT_ARCHIVES.includes(source.toLowerCase()))),
      },
      {
        id: 'first-document',
        title: 'Add a document to your knowledge base',
        description: 'Ingest a personal document (PDF, Word, or text) to enrich your AI context',
        view: 'ingestion',
        isDone: ({ has }) => has.documents,
      },
      {
        id: 'categorize-project',
        title: 'Categorize a project',
        description:
          'Organize projects into categories from the Projects view — useful once you have a few projects to group',
        view: 'projectManager',
        // One project with at least one category suffices. A project whose categories are missing
        // or empty gives undefined or 0, which some treats as false.
        isDone: ({ projects }) => Boolean(projects?.some(({ categories }) => categories?.length)),
      },
      {
        id: 'tutorial-building-knowledge',
        title: 'Complete the Building Knowledge tutorial',
        description: 'Learn how to import conversations and build your knowledge base',
        view: 'ingestion',
        isDone: ({ completedTutorials }) => completedTutorials.has('building-knowledge'),
      },
    ],
  },
  {
    title: "Explore Kestrelbay's Features",
    items: [
      {
        id: 'add-notebook-entry',
        title: 'Add a Notebook entry',
        description: 'Create notes, save research, or organize knowledge into structured pages',
        view: 'notebook',
        // Zero pages and an unknown count both leave the entry open.
        isDone: ({ notebookPageCount }) => Boolean(notebookPageCount),
      },
      {
        id: 'try-chat-view',
        title: 'Try the "Classic" Chat View in Flows',
        description: 'Switch between Canvas and Chat modes using the toggle in the Flows nav bar',
        view: 'flows',
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.VISITED_CHAT_VIEW),
      },
      {
        id: 'write-content-piece',
        title: 'Write a Content Writing piece',
        description:
          'Use the brief → drafter → refiner → fact-check pipeline to write a blog post or press release',
        view: 'contentWriting',
        isDone: ({ has }) => has.contentPieces,
      },
      {
        id: 'try-roundtable',
        title: 'Try a Roundtable in Flows',
        description:
          'Run a multi-model panel synthesis — several AI models respond in parallel, then synthesize a unified answer',
        view: 'flows',
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.ROUNDTABLE_SUBMITTED),
      },
    ],
  },
  {
    title: 'Curate Your Knowledge',
    items: [
      {
        id: 'review-background-tasks',
        title: 'Review your background tasks settings',
        description: `Decide when the ${JOB_NAMES['consolidation-write']}, ${JOB_NAMES['embed-index']} and the ${JOB_NAMES['dream-cycle']} work, and with which model. Found under Tasks → Background.`,
        view: 'tasks',
        // The description takes the names of the jobs from JOB_NAMES, so it follows when a job is
        // renamed there. The test itself looks at the flag alone.
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.VISITED_BACKGROUND_TASKS),
      },
      {
        id: 'approve-deny-keystone',
        title: 'Approve or deny a pending keystone memory',
        description: 'Review AI-generated keystones and decide which ones to keep in your profile',
        view: 'keystones',
        // Keystones in the stats do not count here, as they do not tell whether the user has
        // decided on one. The entry for adding keystones can therefore be done while this one is
        // still open.
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.KEYSTONE_REVIEWED),
      },
      {
        id: 'review-data-export',
        title: 'Review your Data export options',
        description: 'Explore backup, export, and data management tools for your knowledge base',
        view: 'dataManagement',
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.VISITED_DATA_MANAGEMENT),
      },
    ],
  },
  {
    title: 'Advanced',
    items: [
      {
        id: 'custom-mcp-server',
        title: 'Add or create a custom MCP server',
        description: 'Extend Kestrelbay with external tools and integrations via Model Context Protocol',
        view: 'mcpServers',
        // The flags under has are returned as they are, without Boolean, since they are booleans
        // already.
        isDone: ({ has }) => has.mcpServers,
      },
      {
        id: 'custom-node',
        title: 'Create a custom node',
        description: 'Build your own node types for the Flows canvas with custom UI and behavior',
        view: 'customNodes',
        isDone: ({ has }) => has.customNodes,
      },
      {
        id: 'load-template',
        title: 'Load a custom template in a project',
        description: 'Use pre-built workflow templates to quickly set up common AI pipelines',
        view: 'flows',
        // The list of projects is not consulted, so a project made without a template leaves this
        // entry open.
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.TEMPLATE_LOADED),
      },
      {
        id: 'create-scheduled-task',
        title: 'Create a Scheduled Task',
        description:
          'Author a JS snippet that fires on a cron schedule — can call local LLMs, fetch APIs, write output. Lumora can write one for you in plain language',
        view: 'scheduledTasks',
        isDone: ({ has }) => has.scheduledTasks,
      },
      {
        id: 'try-orchestrator-node',
        title: 'Try an Orchestrator Node on the canvas',
        description:
          'Use the AI-authored input primitive in Flows (Agent tab → + Orchestrator) — fan a single prompt out to multiple providers in parallel',
        view: 'flows',
        // Depends on the flag alone, so the projects in the stats have no influence on it.
        isDone: () => isOnboardingFlagSet(ONBOARDING_KEYS.ORCHESTRATOR_CREATED),
      },
    ],
  },
];
