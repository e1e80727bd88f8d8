import { hasView } from '../app/views.js';
import type { TutorialDefinition } from './tutorial.js';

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
        placement: 'bottom',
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
];

/** Those that take place on screens that exist. */
export function listTutorials(): TutorialDefinition[] {
  return TUTORIALS.filter(({ steps }) =>
    steps.every(({ requiredView }) => !requiredView || hasView(requiredView)),
  );
}
