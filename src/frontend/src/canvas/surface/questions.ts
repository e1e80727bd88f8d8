import { previewQuestion } from '#lib/words/preview-question.js';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { readAuthor } from '#shared/graph/message-author.js';
import { CHAT_RESPONSE_TYPES, QUESTION_TYPES } from '#shared/graph/node-families.js';
import { textOf } from '#shared/values/unknown-values.js';
import { nameQuestion } from '../transcripts/name-question.js';

/** Farther away, nobody reads the nodes themselves: then the questions stand beside them. */
export const FAR_ZOOM = 0.55;
/** How wide they are there, of the canvas's width. */
export const QUESTION_SHARE = 0.24;
/** More than the two lines there can show. */
const LONGEST = 300;

/** Whether the node is a message or an answer. */
export function isTalk({ type = '' }: CanvasNode): boolean {
  return QUESTION_TYPES.has(type) || CHAT_RESPONSE_TYPES.has(type);
}

/** What the user has asked with this node, or who else it was; empty for all others. */
export function readQuestion(node: CanvasNode): string {
  const { type = '', data } = node;
  const isSent = QUESTION_TYPES.has(type) && data.interactionState !== 'ready';
  return isSent ? previewQuestion(nameQuestion(textOf(data.userMessage)), readAuthor(node), LONGEST) : '';
}
