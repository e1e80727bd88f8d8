import { DONE_SIGN, OPEN_SIGN } from '#shared/texts/task-signs.js';

/** Of a sheet of paper between its margins, in pixels. Office programs let wider pictures run over its edge. */
export const PAPER_WIDTH = 600;

/**
 * Changes HTML that goes to other programs. Most overlook `<del>`, which would make a price valid that was struck out, show
 * the boxes of done and open tasks as the same bullet, and draw no lines in a table.
 */
export function writeForOthers(root: HTMLElement | DocumentFragment): void {
  for (const struck of root.querySelectorAll('del')) {
    const line = document.createElement('s');
    line.append(...struck.childNodes);
    struck.replaceWith(line);
  }
  for (const table of root.querySelectorAll('table')) {
    Object.assign(table, { border: '1', cellSpacing: '0', cellPadding: '4' });
  }
  for (const task of root.querySelectorAll<HTMLElement>('li[data-type="taskItem"]')) {
    task.style.listStyleType = 'none';
    task.querySelector(':scope > label')?.remove();
    const content = task.querySelector(':scope > div') ?? task;
    const start = content.firstChild instanceof HTMLParagraphElement ? content.firstChild : content;
    start.prepend(`${task.dataset.checked === 'true' ? DONE_SIGN : OPEN_SIGN} `);
  }
}
