import { readAuthor, USER } from '#shared/graph/message-author.js';
import { listNodeTypes } from '#shared/graph/node-kinds.js';
import { isProgramText } from '#shared/graph/program-texts.js';
import { type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

/** What was written or decided on a canvas, outside of its conversations. */
export type GraphNote = {
  nodeId: string;
  /** What was to be decided. */
  question?: string;
  text: string;
  /** Whether the user wrote the note, or what there was to decide. */
  isByUser: boolean;
  /** See `listMarks`. */
  madeFrom: string[];
};

const NOTE_TYPES: ReadonlySet<string> = new Set(listNodeTypes(({ isNote = false }) => isNote));
export const NOTED_IN = [...NOTE_TYPES, 'decisionPoint'];

export function readNote({ id, type, data }: JsonRecord): GraphNote[] {
  const fields = recordOf(data);
  const about = { nodeId: textOf(id), madeFrom: listOf(fields.madeFrom).map(String) };
  if (type === 'decisionPoint') {
    const text = fields.status === 'resolved' ? readDecision(fields) : '';
    const question = textOf(fields.question);
    const isByUser = question === '' || !isProgramText(fields, 'question');
    return text ? [{ ...about, question, text, isByUser }] : [];
  }
  const text = NOTE_TYPES.has(textOf(type)) ? textOf(fields.content).trim() : '';
  const isByUser = readAuthor({ data: fields }) === USER && !isProgramText(fields, 'content');
  return text ? [{ ...about, text, isByUser }] : [];
}

/** Agents often give the mere texts of the options, which then stand for their ids. */
function readDecision({ options, selectedOption, customResponse }: JsonRecord): string {
  const labels = listOf(options).map((option) => {
    const { id, label } = recordOf(option);
    const text = textOf(label) || textOf(option);
    return { id: textOf(id) || text, text };
  });
  return labels.find(({ id }) => id === selectedOption)?.text ?? textOf(customResponse);
}
