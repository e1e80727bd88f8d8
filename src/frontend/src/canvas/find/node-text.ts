import type { NodeData } from '#shared/graph/graph-records.js';
import { toPreview } from '#shared/markdown/plain-text.js';
import { foldText } from '#shared/texts/fold-text.js';
import { toLine } from '#shared/texts/to-line.js';
import { isRecord, type JsonRecord, listOf, recordOf, textOf } from '#shared/values/unknown-values.js';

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

/** Lists of what models said and what tools did on the way to an answer. */
const STEP_LISTS = ['segments', 'roundtableResults', 'thread', 'toolCalls', 'synthesisToolCalls'];
/** What a tool was given and has brought, of any shape. */
const TOOL_VALUES = ['toolArgs', 'args', 'toolResult', 'result', 'errorDetails'];

/** Longer ones are data, which show as they are. */
const MAX_FORMED_LENGTH = 100_000;

/** A canvas may hold whole books, and each letter that is typed looks through all of it. */
const foldedTexts = new WeakMap<NodeData, string>();

export function readableTexts(data: NodeData): string[] {
  const entries = LIST_FIELDS.flatMap((field) => listOf(data[field])).flatMap((entry) => {
    const { label, description, heading, notes } = recordOf(entry);
    return [entry, label, description, heading, notes];
  });
  return [...TEXT_FIELDS.map((field) => data[field]), ...entries].filter(
    (text): text is string => typeof text === 'string' && text.trim() !== '',
  );
}

/** All that a node can show, also where it has to be opened first: folded, and each text in one line. */
export function foldedTextOf(data: NodeData): string {
  const known = foldedTexts.get(data);
  if (known !== undefined) return known;
  const texts = [textOf(data.label), ...readableTexts(data), ...readSteps(data)];
  // What is bold on the screen has no stars there, but what the user has written keeps them.
  const shown = texts.filter((text) => text.length <= MAX_FORMED_LENGTH).map((text) => toPreview(text));
  const folded = [...new Set([...texts.map(toLine), ...shown])].map(foldText).join('\n');
  foldedTexts.set(data, folded);
  return folded;
}

function readSteps(data: JsonRecord): string[] {
  const steps = STEP_LISTS.flatMap((field) => listOf(data[field]))
    .map(recordOf)
    .flatMap((step) => {
      const { text, response, content, error, name, toolName } = step;
      return [...[text, response, content, error, name, toolName].map(textOf), ...readSteps(step)];
    });
  return [...steps, ...TOOL_VALUES.flatMap((field) => listTexts(data[field]))];
}

function listTexts(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(listTexts);
  return isRecord(value) ? Object.values(value).flatMap(listTexts) : [textOf(value)];
}
