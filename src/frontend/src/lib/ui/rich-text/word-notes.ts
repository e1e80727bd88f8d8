/** "[1]", "iv" or "*". Chapters and their table of contents also lead to each other, by their titles. */
const SIGN = /^\W*(?:\d+|[ivxl]+|[a-z])?\W*$/i;

/**
 * Office programs write a footnote as two links that lead to each other: its number in the text, and once more before the
 * note. This makes a note of Markdown of them, under a name that `text` doesn't use yet.
 */
export function restoreNotes(body: HTMLElement, text: string): void {
  const links = [...body.querySelectorAll('a')].filter(({ textContent }) => SIGN.test(textContent));
  const nameOf = ({ name, id }: HTMLAnchorElement) => name || id;
  const byName = new Map(links.map((link) => [`#${nameOf(link)}`, link]));
  const usedNames = new Set(Array.from(text.matchAll(/\[\^([^\]\s]+)\]/g), ([, name]) => name));
  let number = 1;
  for (const mark of links) {
    const note = byName.get(mark.hash);
    const isPair = note && nameOf(mark) && note.hash === `#${nameOf(mark)}`;
    // The first of the two has already been replaced when the second one's turn comes.
    if (!isPair || !body.contains(mark) || !body.contains(note)) continue;
    while (usedNames.has(String(number))) number++;
    (mark.closest('sup') ?? mark).replaceWith(`[^${number}]`);
    (note.closest('sup') ?? note).replaceWith(`[^${number}]:`);
    number++;
  }
  // The line above the notes, which each document draws by itself.
  for (const line of body.querySelectorAll('[style*="footnote-list"] > :is(hr, br)')) line.remove();
}
