import { QUESTION_TYPES } from '#shared/graph/node-families.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';

/** A chat that the user has named, by the node with which it begins. */
export type NamedChat = { nodeId: string; name: string; opening: string };

/** A file that went along with a message. Its path lies within the files of the project. */
export type AttachedFile = { nodeId: string; name: string; filePath: string };

const FILE_TYPES = ['fileContextBlock', 'file'];
export const NAMED_IN = ['chatName', ...FILE_TYPES];

export function readNamedChat({ id, type, data }: JsonRecord): NamedChat[] {
  const { chatName, userMessage, content } = recordOf(data);
  const opening = textOf(QUESTION_TYPES.has(textOf(type)) ? userMessage : content);
  return textOf(chatName) ? [{ nodeId: textOf(id), name: textOf(chatName), opening }] : [];
}

export function readAttachedFile({ id, type, data }: JsonRecord): AttachedFile[] {
  const { fileName, filePath } = recordOf(data);
  const isFile = FILE_TYPES.includes(textOf(type)) && textOf(filePath) !== '';
  return isFile ? [{ nodeId: textOf(id), name: textOf(fileName), filePath: textOf(filePath) }] : [];
}
