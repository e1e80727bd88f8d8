import { QUESTION_TYPES } from '#shared/graph/node-families.js';
import { type JsonRecord, recordOf, textOf } from '#shared/values/unknown-values.js';

/** What the user knows by its name on a canvas: a chat that they have named, or a file that went along with a message. */
export type NamedNode = {
  nodeId: string;
  name: string;
  /** Of a chat. */
  opening?: string;
  /** Of a file, within the files of its project. */
  filePath?: string;
};

const FILE_TYPES = ['fileContextBlock', 'file'];
export const NAMED_IN = ['chatName', ...FILE_TYPES];

export function readNamed({ id, type, data }: JsonRecord): NamedNode[] {
  const { chatName, userMessage, content, fileName, filePath } = recordOf(data);
  const nodeId = textOf(id);
  if (FILE_TYPES.includes(textOf(type))) {
    return textOf(filePath) ? [{ nodeId, name: textOf(fileName), filePath: textOf(filePath) }] : [];
  }
  const name = textOf(chatName);
  return name
    ? [{ nodeId, name, opening: textOf(QUESTION_TYPES.has(textOf(type)) ? userMessage : content) }]
    : [];
}
