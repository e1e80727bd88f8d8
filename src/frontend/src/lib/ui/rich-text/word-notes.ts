import { writeComment } from '#shared/texts/write-comment.js';
import { listCommentNodes } from '../../markdown/list-nodes.js';
import { OFFICE } from './copied-styles.js';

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

/**
 * Word writes comments below the text, each with a link from its place. Here they stand in that place, as those of a whole
 * document do, or a remark for its author alone would end a letter.
 */
export function restoreComments(body: HTMLElement): void {
  if (body.ownerDocument.querySelector(OFFICE)) showHiddenComments(body);
  const marks = [...body.querySelectorAll('a')];
  for (const link of body.querySelectorAll<HTMLAnchorElement>('a[href*="#_msocom_"]')) {
    const mark = marks.find(({ name }) => `#${name}` === link.hash);
    const comment = mark?.closest('[style*="mso-element:comment"]:not([style*="comment-list"])');
    const style = comment?.querySelector('[style*="mso-comment-author"]')?.getAttribute('style') ?? '';
    const author = /mso-comment-author:\s*["']?([^"';]+)/.exec(style)?.[1];
    comment?.querySelector('a[href*="#_msoanchor_"]')?.remove();
    (link.closest('.MsoCommentReference') ?? link).replaceWith(
      writeComment(author, comment?.textContent ?? ''),
    );
    comment?.remove();
  }
  for (const list of body.querySelectorAll('[style*="comment-list"]'))
    if (!list.textContent.trim()) list.remove();
}

/** Other office programs leave them in their place, where a browser shows them to nobody. */
function showHiddenComments(body: HTMLElement): void {
  for (const comment of listCommentNodes(body)) {
    // Where the copied passage begins and ends, and what is for certain programs only.
    if (!/^\s*(?:(?:Start|End)Fragment|\[)/.test(comment.data))
      comment.replaceWith(writeComment('', comment.data));
  }
}
