import type { CanvasNode } from '#shared/graph/graph-records.js';
import { findNodeKind } from '#shared/graph/node-kinds.js';
import { textOf } from '#shared/values/unknown-values.js';
import { toText } from '../../../graph/to-text.js';

/** What a person would call the text of a node. */
export function readPlainText({ type = '', data }: CanvasNode): string {
  if (type === 'toolCall') return toText(data.toolResult).trim();
  const text = findFields(type).map((field) => textOf(data[field]));
  return text.find(Boolean)?.trim() ?? '';
}

function findFields(type: string): string[] {
  if (type.includes('Input')) return ['userMessage', 'inputText'];
  if (type.includes('Response')) return ['content'];
  const { copiedField = '', textField = '' } = findNodeKind(type) ?? {};
  return [copiedField, 'content', 'userMessage', 'description', 'textToDisplay', textField];
}
