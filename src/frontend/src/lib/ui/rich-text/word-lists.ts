/** Word writes lists as paragraphs that begin with a bullet or a number. This makes them lists again. */
export function restoreWordLists(body: HTMLElement): void {
  /** The lists that are open, from the outermost inwards. */
  let open: HTMLElement[] = [];
  for (const paragraph of body.querySelectorAll<HTMLElement>('p[style*="mso-list"]')) {
    const sign = paragraph.querySelector('[style*="mso-list:Ignore"], [style*="mso-list: Ignore"]');
    if (!sign) continue;
    if (paragraph.previousElementSibling !== open[0]) open = [];
    const level = Number(/level(\d+)/.exec(paragraph.getAttribute('style')!)?.[1] ?? 1);
    const number = /^\(?([a-z\d]+)[.)]/i.exec(sign.textContent.trim())?.[1];
    const kind = number ? 'ol' : 'ul';

    open.length = Math.min(open.length, level);
    if (open.length === level && open.at(-1)!.localName !== kind) open.pop();
    if (open.length < level) {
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

/** Some programs write a list within a list beside its item, or within a list that has no items. */
export function joinInnerLists(body: HTMLElement): void {
  for (const list of body.querySelectorAll(':is(ul, ol) > :is(ul, ol)')) {
    const outer = list.parentElement!;
    const item = list.previousElementSibling;
    if (item) item.append(list);
    else if (!list.nextElementSibling) outer.replaceWith(list);
  }
}
