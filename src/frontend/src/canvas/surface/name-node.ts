import type { CanvasNode } from '#shared/graph/graph-records.js';
import { nameAuthor, readAuthor } from '#shared/graph/message-author.js';
import { NODE_TYPE_PROVIDER } from '#shared/graph/node-families.js';
import { toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import { isOpenMessage } from '../files/join-file.js';
import { readableTexts } from '../find/node-text.js';
import { isTalk } from './questions.js';

/** What is read and cut of a text: more would not be listened to. */
const READ_LENGTH = 400;
const LONGEST = 80;

/** What those hear who go through the canvas by keyboard: whose message it is and how it begins, or how the node is called. */
export function nameNode(node: CanvasNode): string {
  const { type = '', data } = node;
  const provider = nameAuthor(ownValue(NODE_TYPE_PROVIDER, type) ?? '') ?? 'the models';
  if (isOpenMessage(node)) return `New message to ${provider}`;
  const [text = ''] = readableTexts(data);
  const isQuestion = isTalk(node) && data.userMessage !== undefined;
  const author = isQuestion ? nameAuthor(readAuthor(node)) : provider;
  const beginning = (author ? toPreview : toTypedPreview)(text.slice(0, READ_LENGTH), LONGEST);
  if (!isTalk(node)) return textOf(data.label) || beginning || 'Node';
  return `${author ?? 'You'}: ${beginning}`;
}
