import { classNames } from '../class-names.js';

/** For what is over or put away. Half transparent, small words could not be read any more. */
export const DIMMED = 'text-ink-faint **:text-ink-faint';

/** How rows of lists and trees show what is open, ticked, under the pointer and under the cursor. */
export function rowLook({
  isOpen,
  isTicked,
  isCursor,
}: {
  isOpen: boolean;
  isTicked?: boolean;
  isCursor: boolean;
}): string {
  return classNames(
    'group/row relative flex cursor-pointer select-none',
    isOpen && 'bg-raised before:absolute before:inset-y-0 before:left-0 before:w-0.5 before:bg-sun',
    !isOpen && (isTicked ? 'bg-info/10' : 'hover:bg-raised/60'),
    isCursor &&
      'group-focus-visible/rows:outline-2 group-focus-visible/rows:outline-sun group-focus-visible/rows:-outline-offset-2',
  );
}

/** The buttons of a row lie over its right end, where the pointer or the cursor is. */
export function rowActionsLook(isCursor: boolean): string {
  return classNames(
    'absolute right-2 flex rounded-md border border-line-strong bg-raised opacity-0 focus-within:opacity-100 group-hover/row:opacity-100',
    isCursor && 'group-focus-visible/rows:opacity-100',
  );
}
