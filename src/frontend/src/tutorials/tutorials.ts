/*
 * Holds the texts and the course of the tutorials as plain data, and picks out those that can be
 * played. A step names the screen it needs, the element it points at and the side for its card;
 * useTutorial opens the screen, useTargetRect looks for the element, and the card shows the text.
 * A tour may change screens on its way: the first goes from home to the providers and back. Adding
 * a tutorial therefore takes an entry here and, for a target given by name, an element with that
 * data-tutorial value.
 */
import { hasView } from '../app/views.js';
import type { TutorialDefinition } from './tutorial.js';

/**
 * Steps are played in the order given. A tutorial's id is stored once it is completed and is part
 * of its checklist flags, so renaming one forgets the progress made. Step ids need to differ only
 * within their tutorial: "welcome" occurs in several. A target is tried as a data-tutorial value
 * first and as a selector second, which is why "main" works. A step without a target darkens the
 * whole window, while one placed in the center with a target still lights it up. Line breaks in a
 * body are kept by the card.
 */
export const TUTORIALS: readonly TutorialDefinition[] = [
  {
    id: 'system-setup',
    title: 'System Setup',
    description: 'Find your way around, and connect an AI provider',
    completesChecklistItem: 'tutorial-system-setup',
    steps: [
      {
        id: 'welcome',
        title: 'Welcome to Kestrelbay',
        body: 'This tour shows where things are and how to connect a model. Escape ends it at any time.',
        placement: 'center',
        requiredView: 'home',
      },
      {
        id: 'archive',
        target: 'home-stats-bar',
        title: 'Your archive',
        body: 'Kestrelbay remembers what matters in your conversations. These figures show how your archive grows.',
        placement: 'bottom',
        requiredView: 'home',
      },
      {
        id: 'quick-actions',
        target: 'home-quick-actions',
        title: 'Begin here',
        body: 'A project holds one canvas of conversations. Create as many as you like.',
        placement: 'top',
        requiredView: 'home',
      },
      {
        id: 'navigation',
        target: '[data-app-nav-bar]',
        title: 'Everything else',
        body: 'All screens are up here, in groups. Settings and notifications are at the right.',
        placement: 'bottom',
        requiredView: 'home',
      },
      {
        id: 'providers',
        target: 'api-providers-cards',
        title: 'Connect a provider',
        body: 'Get a key from any of these providers, add it here, and press Test Connection. One is enough to begin.',
        placement: 'top',
        requiredView: 'apiProviders',
      },
      {
        id: 'checklist',
        // The whole list, not only the heading that bears the name.
        target: 'section:has(> [data-tutorial="home-onboarding"])',
        title: 'What to try next',
        body: 'The end of this screen lists what there is to try, and ticks off what you have done. Click an entry to go there.',
        placement: 'top',
        requiredView: 'home',
      },
    ],
  },
  {
    id: 'local-models',
    title: 'A Model of Your Own',
    description: 'Run a model on this computer, without a key and without sending anything',
    steps: [
      {
        id: 'choose',
        target: 'local-models-content',
        title: 'Choose a model',
        body: 'These models fit your computer. Download one, then load it: it answers offline and costs nothing.',
        placement: 'center',
        requiredView: 'localModels',
      },
    ],
  },
  {
    id: 'getting-started',
    title: 'Getting Started',
    description: 'Create your first project and have a conversation',
    completesChecklistItem: 'tutorial-getting-started',
    steps: [
      {
        id: 'welcome',
        title: 'Getting Started',
        body: 'This tutorial will walk you through creating your first project and having your first AI conversation.',
        placement: 'center',
        requiredView: 'home',
      },
      {
        id: 'project',
        target: 'home-quick-actions',
        title: 'A place for each subject',
        body: 'New Project asks for a name and opens a canvas of its own. What you talk about there stays together.',
        placement: 'top',
        requiredView: 'home',
      },
      {
        id: 'canvas',
        target: '.react-flow, main',
        title: 'Ask on the canvas',
        body: 'In a project, write into an input node and press Enter. The answer appears next to it, with a new field to go on from there.\n\nFrom any answer you can also ask another model, or try a second way beside the first.',
        placement: 'center',
        requiredView: 'flows',
      },
      {
        id: 'lumora',
        target: 'lumora-chat-button',
        title: 'Help on every screen',
        body: 'Lumora knows your memories and answers questions about Kestrelbay. This button opens and closes her chat.',
        placement: 'bottom',
        requiredView: 'home',
      },
    ],
  },
  {
    id: 'building-knowledge',
    title: 'Building Your Knowledge Base',
    description: 'Import conversations, add documents, and set up your profile',
    completesChecklistItem: 'tutorial-building-knowledge',
    steps: [
      {
        id: 'welcome',
        title: 'Building Your Knowledge Base',
        body: 'Learn how to import your conversation history and build a rich knowledge base.',
        placement: 'center',
        requiredView: 'home',
      },
      {
        id: 'import',
        target: 'main',
        title: 'Bring in what you have',
        body: 'Exports from ChatGPT, Claude and Gemini are read here, and documents of your own. All of it stays on this computer, and from then on every model can be told what matters from it.',
        placement: 'center',
        requiredView: 'ingestion',
      },
      {
        id: 'profile',
        target: 'main',
        title: 'Say who you are',
        body: 'A profile can be written from your memories, or by answering a few questions. You can correct it at any time.',
        placement: 'center',
        requiredView: 'contextProfile',
      },
    ],
  },
];

/** Those that take place on screens that exist. */
export function listTutorials(): TutorialDefinition[] {
  // One step on an unknown screen drops the whole tutorial, since a tour with a gap would point at
  // nothing. If there were no localModels, for example, "local-models" would go and the other
  // three would stay. A step without a requiredView passes, as it plays on whatever screen is
  // open. The result is a new array in the order of TUTORIALS, but its entries are the same
  // objects, so callers must not change them.
  return TUTORIALS.filter(({ steps }) =>
    steps.every(({ requiredView }) => !requiredView || hasView(requiredView)),
  );
}
