import { OPEN_SIGN } from '#shared/texts/task-signs.js';
import { listTextNodes } from '../../markdown/list-nodes.js';

const TASK_SIGN = /^\s*[☐☑☒]\s*/;

/** "2.", "b)" or "(iv)", as a list can count by itself. Word also draws bullets with an "o". */
const COUNTED = /^\(?(\d+|\p{L}{1,5})[.)]$/u;
/** "§ 2" or "2.1.": other passages refer to these, as they do to the numbers of titles. */
const OWN_NUMBER = /\d/;

/** Word writes lists as paragraphs that begin with a bullet or a number. This makes them lists again. */
export function restoreWordLists(body: HTMLElement): void {
  /** The lists that are open, from the outermost inwards. */
  let open: HTMLElement[] = [];
  let outermost = 1;
  for (const paragraph of body.querySelectorAll<HTMLElement>(':is(p, h1, h2, h3, h4)[style*="mso-list"]')) {
    const sign = paragraph.querySelector('[style*="mso-list:Ignore"], [style*="mso-list: Ignore"]');
    if (!sign) continue;
    const written = sign.textContent.trim();
    const number = COUNTED.exec(written)?.[1];
    if (paragraph.localName !== 'p' || (!number && OWN_NUMBER.test(written))) {
      sign.replaceWith(`${written} `);
      continue;
    }
    const level = Number(/level(\d+)/.exec(paragraph.getAttribute('style')!)?.[1] ?? 1);
    if (paragraph.previousElementSibling !== open[0]) open = [];
    // A passage may begin within an inner list.
    if (open.length === 0 || level < outermost) outermost = level;
    const depth = level - outermost + 1;
    const kind = number ? 'ol' : 'ul';

    open.length = Math.min(open.length, depth);
    if (open.length === depth && open.at(-1)!.localName !== kind) open.pop();
    if (open.length < depth) {
      const list = body.ownerDocument.createElement(kind);
      if (Number(number) > 1) list.setAttribute('start', number!);
      const parent = open.at(-1)?.lastElementChild;
      if (parent) parent.append(list);
      else paragraph.before(list);
      open.push(list);
    }
    sign.remove();
    const item = body.ownerDocument.createElement('li');
    item.append(...paragraph.childNodes);
    open.at(-1)!.append(item);
    paragraph.remove();
  }
}

/**
 * Some programs write a list within a list beside its item, or within a list of its own that has no items. Others go on with
 * the list around it as with a new one.
 */
export function joinInnerLists(body: HTMLElement): void {
  for (const list of body.querySelectorAll(':is(ul, ol) > :is(ul, ol)')) {
    const outer = list.parentElement!;
    const before = outer.previousElementSibling;
    const item = list.previousElementSibling ?? (before?.matches('ul, ol') && before.lastElementChild);
    if (item) item.append(list);
    else if (!list.nextElementSibling) outer.replaceWith(list);
    if (!outer.firstElementChild) outer.remove();
  }
  for (const list of body.querySelectorAll<HTMLOListElement>('ol[start]')) {
    const before = list.previousElementSibling;
    if (!(before instanceof HTMLOListElement)) continue;
    if (list.start !== before.start + before.childElementCount) continue;
    before.append(...list.children);
    list.remove();
  }
}

/** Web pages begin their tasks with a box, and some programs draw one, or write a sign as this one does. */
export function restoreTasks(body: HTMLElement): void {
  for (const list of body.querySelectorAll<HTMLElement>('ul:not([data-type])')) {
    const items = [...list.children].filter((item) => item instanceof HTMLLIElement);
    if (items.length === 0 || !items.every((item) => findBox(item) || TASK_SIGN.test(item.textContent)))
      continue;
    list.dataset.type = 'taskList';
    for (const item of items) {
      const box = findBox(item);
      const isDone = box
        ? box.hasAttribute('checked') || box.getAttribute('aria-checked') === 'true'
        : !item.textContent.trim().startsWith(OPEN_SIGN);
      Object.assign(item.dataset, { type: 'taskItem', checked: String(isDone) });
      const drawn = item.querySelector(':scope > img');
      (box === item ? drawn : box)?.remove();
    }
  }
  for (const item of body.querySelectorAll('li[data-type="taskItem"]')) removeSign(item);
}

function findBox(item: HTMLElement): Element | null {
  if (item.matches('[role=checkbox]')) return item;
  return item.querySelector(':scope > input[type=checkbox], :scope > :is(label, p) > input[type=checkbox]');
}

function removeSign(task: Element): void {
  const first = listTextNodes(task).find(({ data }) => data.trim());
  if (first) first.data = first.data.replace(TASK_SIGN, '');
}
