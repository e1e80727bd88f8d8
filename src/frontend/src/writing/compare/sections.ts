import { type DiffHunk, PARAGRAPH_ENDS } from '../revisions/diff-hunks.js';

type Section = {
  hunks: DiffHunk[];
  /** How many paragraphs it has, where nothing of it changes and it is only shown on demand. */
  foldedCount: number;
};

/** Paragraphs beside a change, by which one sees where it stands. */
const CONTEXT = 2;
const SHORTEST_FOLD = 8;

/** Two drafts as parts with changes, and the long stretches between them. */
export function splitSections(hunks: readonly DiffHunk[]): Section[] {
  const sections: Section[] = [{ hunks: [], foldedCount: 0 }];
  for (const hunk of hunks) {
    const paragraphs = hunk.type === 'unchanged' ? hunk.text.split(PARAGRAPH_ENDS) : [];
    const folded = paragraphs.slice(CONTEXT, -CONTEXT);
    if (hunk.type === 'change' || folded.length < SHORTEST_FOLD) {
      sections.at(-1)!.hunks.push(hunk);
      continue;
    }
    const keep = (part: string[]): DiffHunk[] => [{ ...hunk, text: part.join('') }];
    sections.at(-1)!.hunks.push(...keep(paragraphs.slice(0, CONTEXT)));
    sections.push({ hunks: keep(folded), foldedCount: folded.length });
    sections.push({ hunks: keep(paragraphs.slice(-CONTEXT)), foldedCount: 0 });
  }
  return sections;
}
