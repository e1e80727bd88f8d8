import type { TutorialDefinition } from '../../tutorials/tutorial.js';
import { TUTORIALS } from '../../tutorials/tutorials.js';
import type { HasView } from '../dashboard.js';
import { CHECKLIST_SECTIONS, type OnboardingStats } from './checklist-sections.js';

export type ChecklistItem = {
  id: string;
  title: string;
  description: string;
  completed: boolean;
  action: () => void;
};

type ChecklistSection = {
  title: string;
  items: ChecklistItem[];
  completedCount: number;
  totalCount: number;
  allComplete: boolean;
};

export type ChecklistActions = {
  hasView: HasView;
  onNavigate: (view: string) => void;
  onNewProject: () => void;
  onStartTutorial: (tutorial: TutorialDefinition) => void;
};

/** What there is to try in the features that exist, and what the user has tried already. */
export function buildOnboardingProgress(
  stats: OnboardingStats,
  { hasView, onNavigate, onNewProject, onStartTutorial }: ChecklistActions,
): ChecklistSection[] {
  const act = (id: string, view: string) => {
    const tutorial = TUTORIALS.find(({ completesChecklistItem }) => completesChecklistItem === id);
    if (tutorial) onStartTutorial(tutorial);
    else if (id === 'create-project') onNewProject();
    else onNavigate(view);
  };

  return CHECKLIST_SECTIONS.flatMap(({ title, items: entries }) => {
    const items = entries
      .filter(({ view }) => hasView(view))
      .map(({ view, isDone, ...entry }) => ({
        ...entry,
        completed: isDone(stats),
        action: () => act(entry.id, view),
      }));
    if (items.length === 0) return [];
    const completedCount = items.filter(({ completed }) => completed).length;
    const totalCount = items.length;
    return [{ title, items, completedCount, totalCount, allComplete: completedCount === totalCount }];
  });
}
