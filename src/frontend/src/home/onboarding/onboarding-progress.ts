import { hasView } from '../../app/views.js';
import { openView } from '../../lib/navigation.js';
import { raise } from '../../lib/window-events.js';
import { startTutorial } from '../../tutorials/running-tutorial.js';
import { TUTORIALS } from '../../tutorials/tutorials.js';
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

/** What there is to try in the features that exist, and what the user has tried already. */
export function buildOnboardingProgress(stats: OnboardingStats): ChecklistSection[] {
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

function act(id: string, view: string): void {
  const tutorial = TUTORIALS.find(({ completesChecklistItem }) => completesChecklistItem === id);
  if (tutorial) startTutorial(tutorial);
  else if (id === 'create-project') raise('kestrelbay:new-project');
  else openView(view);
}
