/*
 * Turns JSON into readable lines: a header, the texts found on a walk through objects and lists,
 * and the indented structure. The key of each plain field decides whether it becomes a heading,
 * bare text, a labelled line or nothing. Input that does not parse is returned unchanged below an
 * error header.
 */
import { cutText } from '#shared/texts/cut-text.js';

const MAX_DEPTH = 5;
/**
 * The patterns match anywhere in the lower-cased key, and the title is tried first: `filename`
 * gives a heading because it contains "name".
 */
const TITLE_KEY = /title|name|label|subject|heading|header/;
const TEXT_KEY = /content|text|body|message|description|summary|notes|comment|value/;
const ADDRESS_KEY = /id|url/;
const MIN_OTHER_LENGTH = 10;
const OVERVIEW_LENGTH = 500;

/** The words of a JSON document in the order in which they stand, so that it can be read and cut like any other text. */
export function flattenJson(text: string, sourceName: string): string {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch {
    return `=== JSON Document: ${sourceName} (Parse Error) ===\n\n${text}`;
  }
  const found = collectTexts(value);
  const structure = JSON.stringify(value, null, 2);
  return [
    `=== JSON Document: ${sourceName} ===`,
    ...found,
    ...(found.length > 0
      ? ['=== JSON Structure Overview ===', `${cutText(structure, OVERVIEW_LENGTH)}...`]
      : ['=== JSON Structure ===', structure]),
  ].join('\n');
}

function collectTexts(value: unknown, depth = 0): string[] {
  // The outermost value has depth 0, so objects down to depth 5 are read.
  if (typeof value !== 'object' || value === null || depth > MAX_DEPTH) return [];
  if (Array.isArray(value)) return value.flatMap((item) => collectTexts(item, depth + 1));
  // `null` also has the type "object" and ends in the walk, which returns nothing for it.
  return Object.entries(value).flatMap(([key, field]) =>
    typeof field === 'object' ? collectTexts(field, depth + 1) : describeField(key, field),
  );
}

function describeField(key: string, field: unknown): string[] {
  if (typeof field !== 'string') return [`**${key}**: ${field}`];
  const name = key.toLowerCase();
  if (!field.trim()) return [];
  if (TITLE_KEY.test(name)) return [`\n## ${field}\n`];
  if (TEXT_KEY.test(name)) return [field];
  return field.length > MIN_OTHER_LENGTH && !ADDRESS_KEY.test(name) ? [`**${key}**: ${field}`] : [];
}
