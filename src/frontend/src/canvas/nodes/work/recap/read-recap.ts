import { withoutEnd } from '#shared/texts/without-end.js';

const HEADING = /^#{1,4}\s*(\S.*)/;
const ITEM = /^\s*(?:[-*•]|\d+[.)])\s+(.*)$/;
/** What models write below a heading that they have nothing for. */
const NOTHING = /^\W*(?:none|nothing|n\/a)\b.{0,20}$/i;

/** The texts below the headings of an answer, by the heading in small letters. What comes before the first has none. */
export function readSections(text: string): Map<string, string> {
  const sections = new Map([['', '']]);
  let heading = '';
  for (const line of text.split('\n')) {
    const found = HEADING.exec(line)?.[1];
    if (found) heading = withoutEnd(found, /[\s:]/).replaceAll('*', '').toLowerCase();
    sections.set(heading, found ? (sections.get(heading) ?? '') : `${sections.get(heading) ?? ''}${line}\n`);
  }
  return sections;
}

/** The items of a list. Lines that go on with an item belong to it. */
export function readItems(text = ''): string[] {
  const items: string[] = [];
  for (const line of text.split('\n')) {
    const item = ITEM.exec(line)?.[1];
    if (item !== undefined) items.push(item.trim());
    else if (items.length > 0 && line.trim()) items.push(`${items.pop()} ${line.trim()}`);
  }
  return items.filter((item) => item && !NOTHING.test(item));
}
