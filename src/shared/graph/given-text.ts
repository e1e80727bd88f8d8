import { ownValue } from '../values/unknown-values.js';

/** Where nodes keep the text that they show, if it is not the draft of a message. */
const OWN_TEXT_FIELDS: Record<string, string> = {
  textContextBlock: 'content',
  memo: 'content',
  sideQuest: 'aside',
  textOutput: 'textToDisplay',
  sessionSummary: 'summary',
  decisionPoint: 'question',
  handoff: 'instructions',
  imageGen: 'prompt',
};

/** What of a node's data changes when somebody else than the user writes a text into it. */
export function fieldsForText(type: string, text: string): Record<string, string> {
  if (type === 'codeNode') return { code: text };
  // Nodes with a field of their own take the text from an event, which they miss while they are far away and drawn as
  // an outline.
  const ownField = ownValue(OWN_TEXT_FIELDS, type);
  return { inputText: text, ...(ownField && { [ownField]: text }) };
}
