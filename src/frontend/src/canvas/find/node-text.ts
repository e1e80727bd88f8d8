import type { NodeData } from '#shared/graph/graph-records.js';
import { listOf, recordOf } from '#shared/values/unknown-values.js';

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
  'title',
  'customResponse',
  'notes',
  'synthesis',
  'aside',
  'code',
  'inputText',
  'contentPreview',
  'fileName',
  'toolName',
];

/** Lists of what is to be chosen, done or compared. */
const LIST_FIELDS = [
  ...['options', 'instructions', 'sections'],
  ...['decisions', 'filesChanged', 'openQuestions', 'nextSteps'],
];

export function readableTexts(data: NodeData): string[] {
  const entries = LIST_FIELDS.flatMap((field) => listOf(data[field])).flatMap((entry) => {
    const { label, description, heading, notes } = recordOf(entry);
    return [entry, label, description, heading, notes];
  });
  return [...TEXT_FIELDS.map((field) => data[field]), ...entries].filter(
    (text): text is string => typeof text === 'string' && text.trim() !== '',
  );
}
