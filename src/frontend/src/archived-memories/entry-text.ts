import { readableMemory } from '#lib/words/readable-memory.js';
import { toPreview, toTypedPreview } from '#shared/markdown/plain-text.js';
import type { ArchivedMemory } from '#shared/memory/archived-memories.js';

/** The list holds no more of a memory. */
const LISTED_LENGTH = 300;
const QUESTION_START = /^You:\s/;
const ANSWER_START = /\n\nAssistant:\s/;

/** For lists: the question of an exchange, or how another memory begins, which is also its name; and the answer. */
export function readBeginning(
  memory: Pick<ArchivedMemory, 'content' | 'tags'>,
  isCut = memory.content.length >= LISTED_LENGTH,
): { name: string; answer: string } {
  const [question = '', ...answer] = readEntryText(memory).split(ANSWER_START);
  const write = QUESTION_START.test(question) ? toTypedPreview : toPreview;
  const name = write(question.replace(QUESTION_START, ''));
  if (answer.length === 0) return { name: isCut ? `${name}…` : name, answer: '' };
  return { name, answer: toPreview(answer.join('\n\n')) + (isCut ? '…' : '') };
}

/** What a memory reads as. */
export function readEntryText(memory: Pick<ArchivedMemory, 'content' | 'tags'>): string {
  return readableMemory(memory).trim() || '(empty)';
}
