import type { NodeData } from '#shared/graph/graph-records.js';

/** The fields in which the various nodes keep what the user reads, the most telling first. */
const TEXT_FIELDS = [
  'content',
  'userMessage',
  'text',
  'textToDisplay',
  'runnerOutput',
  'output',
  'summary',
  'question',
  'aside',
  'code',
  'inputText',
  'contentPreview',
  'fileName',
  'toolName',
];

export function readableTexts(data: NodeData): string[] {
  return TEXT_FIELDS.map((field) => data[field]).filter(
    (text): text is string => typeof text === 'string' && text.trim() !== '',
  );
}
