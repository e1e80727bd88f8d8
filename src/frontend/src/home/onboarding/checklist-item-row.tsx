/*
 * Renders one entry of the onboarding checklist as a row that runs the item's action when clicked,
 * whether or not it is already done. The compact form leaves only the icon and the title. An item
 * with subtasks also gets a button in the full form that unfolds ExportHelp.
 */
import { ChevronRight, Circle, CircleCheck } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { ExportHelp } from './export-help.js';
import type { ChecklistItem } from './onboarding-progress.js';

/** Leads to where the item is done. */
export function ChecklistItemRow({ item, isCompact }: { item: ChecklistItem; isCompact?: boolean }) {
  const { title, description, completed, action, subtasks } = item;
  // Concerns only the list of providers. Its button stands below the row's button, not within it,
  // since buttons may not be nested and a click there must not run the action.
  const [isOpen, setIsOpen] = useState(false);
  return (
    <li>
      <button
        type="button"
        onClick={action}
        className="flex w-full items-start gap-3 rounded-md px-2 py-2 text-left hover:bg-raised"
      >
        {completed ? (
          <CircleCheck role="img" aria-label="Done" className="mt-0.5 size-4 shrink-0 text-good" />
        ) : (
          <Circle role="img" aria-label="Open" className="mt-0.5 size-4 shrink-0 text-ink-faint" />
        )}
        {isCompact ? (
          <span className="text-ink-soft text-sm">{title}</span>
        ) : (
          <>
            <span className="min-w-0 flex-1">
              <span className="block">{title}</span>
              <span className="block text-ink-faint text-sm">{description}</span>
            </span>
            <ChevronRight aria-hidden className="mt-1 size-4 shrink-0 text-ink-faint" />
          </>
        )}
      </button>
      {subtasks && !isCompact && (
        <div className="pb-2 pl-9">
          <Button size="small" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
            {isOpen ? 'Hide providers' : 'Show providers'}
          </Button>
          {isOpen && <ExportHelp exports={subtasks} />}
        </div>
      )}
    </li>
  );
}
