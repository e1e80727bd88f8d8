/*
 * Walks through the comments of a Word document and, as each one closes, stores it written out
 * with its author under its id, with a line break after each paragraph.
 */
import { writeComment } from '#shared/texts/write-comment.js';
import { readXml } from './read-xml.js';

/** By their ids. */
export function readWordComments(xml: string): Map<string, string> {
  const comments = new Map<string, string>();
  let [id, author, text]: (string | undefined)[] = [];
  let isText = false;
  readXml(xml, {
    open(name, attributes) {
      if (name === 'comment') [id, author, text] = [attributes.id, attributes.author, ''];
      // Blanks between elements are no text, so only what directly follows an opening `t` is
      // taken.
      isText = name === 't';
      return name !== 'delText';
    },
    close(name) {
      isText = false;
      if (name === 'p') text += '\n';
      else if (name === 'comment') comments.set(id ?? '', writeComment(author, text ?? ''));
    },
    text(words) {
      if (isText) text += words;
    },
  });
  return comments;
}
