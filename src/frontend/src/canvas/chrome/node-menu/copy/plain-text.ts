import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { ownValue, textOf } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';

const TEXT_FIELDS: Record<string, string[]> = {
  textOutput: ['runnerOutput', 'textToDisplay'],
  codeNode: ['code'],
  codeFile: ['content'],
  textContextBlock: ['text', 'content'],
  sideQuest: ['aside'],
};
const OTHER_FIELDS = ['content', 'userMessage', 'description', 'textToDisplay'];

/** What a person would call the text of a node. */
export function readPlainText({ type = '', data }: CanvasNode): string {
  if (type === 'toolCall') return toText(data.toolResult).trim();
  return firstText(data, findFields(type)).trim();
}

function findFields(type: string): string[] {
  if (type.includes('Input')) return ['userMessage', 'inputText'];
  if (type.includes('Response')) return ['content'];
  return ownValue(TEXT_FIELDS, type) ?? OTHER_FIELDS;
}

function firstText(data: NodeData, fields: string[]): string {
  return fields.map((field) => textOf(data[field])).find(Boolean) ?? '';
}
