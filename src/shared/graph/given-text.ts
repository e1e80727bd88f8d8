import { findNodeKind } from './node-kinds.js';

/** What of a node's data changes when somebody else than the user writes a text into it. */
export function fieldsForText(type: string, text: string): Record<string, string> {
  if (type === 'codeNode') return { code: text };
  // Nodes with a field of their own take the text from an event, which they miss while they are far away and drawn as
  // an outline.
  const ownField = findNodeKind(type)?.textField;
  return { inputText: text, ...(ownField && { [ownField]: text }) };
}
