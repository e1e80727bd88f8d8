import { fitText } from '../texts/cut-text.js';
import { type JsonRecord, textOf } from '../values/unknown-values.js';

/** The first of these that says something tells what a node is about. */
const PREVIEW_FIELDS = ['content', 'userMessage', 'label', 'question', 'toolName', 'fileName'];

export function previewNode(data: JsonRecord, maxLength: number): string {
  const text = PREVIEW_FIELDS.map((name) => textOf(data[name])).find((text) => text.trim()) ?? '';
  return fitText(text, maxLength, '...');
}
