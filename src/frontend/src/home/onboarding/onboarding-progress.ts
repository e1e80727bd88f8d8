import { openView } from '#lib/window/navigation.js';
import { startTutorial } from '../../tutorials/running-tutorial.js';
import { TUTORIALS } from '../../tutorials/tutorials.js';
import type { ChecklistSubtask } from './chat-exports.js';
import { CHECKLIST_SECTIONS, type OnboardingStats } from './checklist-sections.js';

export type ChecklistItem = {
  id: string;
  title: string;
  description: string;
  completed: boolean;
  action: () => void;
  subtasks?: ChecklistSubtask[];
};

type ChecklistSection = {
  title: string;
  items: ChecklistItem[];
  completedCount: number;
  totalCount: number;
  allComplete: boolean;
};

/** What there is to try, and what the user has tried already. */
export function buildOnboardingProgress(stats: OnboardingStats): ChecklistSection[] {
  return CHECKLIST_SECTIONS.map(({ title, items: entries }) => {
    const items = entries.map(({ view, begin = () => openView(view), isDone, ...entry }) => {
      const tutorial = TUTORIALS.find(({ completesChecklistItem }) => completesChecklistItem === entry.id);
      return {
        ...entry,
        completed: isDone(stats),
        action: tutorial ? () => startTutorial(tutorial) : begin,
      };
    });
    const completedCount = items.filter(({ completed }) => completed).length;
    const totalCount = items.length;
    return { title, items, completedCount, totalCount, allComplete: completedCount === totalCount };
  });
}
