import { writeComment } from '#shared/texts/write-comment.js';
import { readXml } from './read-xml.js';

const UNSAID = new Set(['tracked-changes', 'creator-initials', 'date-string']);

/** The comments of an OpenDocument text, each where the words end that it is about. */
export function readOpenDocumentComments(xml: string) {
  const comments: string[] = [];
  const byName = new Map<string, string>();
  const endNames = new Set<string>();
  let name = '';
  let author = '';
  let text: string | null = null;
  let part = '';
  // Most have none, and need not be read twice.
  readXml(xml.includes('annotation') ? xml : '', {
    open(element, attributes) {
      part = element;
      if (element === 'annotation') [name, author, text] = [attributes.name ?? '', '', ''];
      else if (element === 'annotation-end') endNames.add(attributes.name ?? '');
      return !UNSAID.has(element) && (text === null || element !== 'date');
    },
    close(element) {
      part = '';
      if (element === 'p' && text !== null) text += '\n';
      if (element !== 'annotation') return;
      const written = writeComment(author, text ?? '');
      comments.push(written);
      byName.set(name, written);
      text = null;
    },
    text(words) {
      if (text === null) return;
      if (part === 'creator') author += words;
      else text += words;
    },
  });
  let count = 0;

  return {
    /** What is to be written where one begins or ends. */
    next(element: 'annotation' | 'annotation-end', name = ''): string {
      if (element === 'annotation-end') return byName.get(name) ?? '';
      const written = comments[count++] ?? '';
      return endNames.has(name) ? '' : written;
    },
  };
}
