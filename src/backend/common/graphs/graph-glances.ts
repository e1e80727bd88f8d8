/*
 * Sums up each graph file as a message count and the user's last words. `readUserMessage` flattens
 * each node, and its empty text marks those that ask nothing. Questions by other authors count as
 * messages too, but the last words come from the user's own alone.
 */
import { isContinuation } from '#shared/chat/continuation.js';
import type { GraphGlance } from '#shared/graph/graph-glance.js';
import { readAuthor, USER } from '#shared/graph/message-author.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES } from '#shared/graph/node-families.js';
import { withoutEmphasis } from '#shared/markdown/emphasis.js';
import { shortenText } from '#shared/texts/cut-text.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';
import { readGraphNodes } from './graph-search.js';

const MAX_LENGTH = 200;

/** A glance at each of the files; null for one that cannot be read now. */
export function glanceAtGraphFiles(paths: readonly string[]): (GraphGlance | null)[] {
  return paths.map((path) => {
    const nodes = readGraphNodes(path);
    // A file that was read but holds no graph gives an empty list instead, and so a count of 0.
    if (!nodes) return null;
    const asked = nodes.map(readUserMessage).filter(({ text }) => text && !isContinuation(text));
    const answers = nodes.filter(
      ({ type, data }) => CHAT_RESPONSE_TYPES.has(textOf(type)) && textOf(recordOf(data).content),
    );
    // Imported messages have no times: there, the lowest on the canvas is the last.
    const own = asked.filter(({ isOwn }) => isOwn);
    // A missing time is '' and sorts before any timestamp; two untimed messages at heights 40 and
    // 90 give the one at 90.
    const last = own.sort((a, b) => a.time.localeCompare(b.time) || a.height - b.height).at(-1);
    return {
      messageCount: asked.length + answers.length,
      lastWords: shortenText(withoutEmphasis(last?.text.replace(/\s+/g, ' ') ?? ''), MAX_LENGTH),
    };
  });
}

function readUserMessage({ id, type, position, data }: JsonRecord) {
  const { userMessage, timestamp } = recordOf(data);
  return {
    text: QUESTION_TYPES.has(textOf(type)) ? textOf(userMessage).trim() : '',
    isOwn: readAuthor({ id: textOf(id), type, data: recordOf(data) }) === USER,
    time: textOf(timestamp),
    height: Number(recordOf(position).y) || 0,
  };
}
