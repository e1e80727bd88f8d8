import type { CanvasNode, NodeData } from '../../../../shared/graph/graph-records.js';
import { ownValue } from '../../../../shared/unknown-values.js';
import { textIn, toText } from '../graph/node-fields.js';
import { fence } from '../history/markdown.js';
import { describeContextProfile, describeProfile } from '../history/profile-context.js';

const USER_SECTIONS = [
  ['User Identity', 'identity'],
  ['Preferences', 'preferences'],
  ['Conversation Summaries', 'conversationSummaries'],
] as const;

const CONTEXT_TEXTS: Record<string, (data: NodeData) => string> = {
  // Their labels alone would pass for words of the user.
  contextProfile: (data) =>
    withHeading('Context Profile', textIn(data.profileContent)) || describeContextProfile(data, {}),
  profileContext: (data) => describeProfile(data, {}),

  userContext: (data) =>
    USER_SECTIONS.filter(([, field]) => data[field])
      .map(([heading, field]) => withHeading(heading, toText(data[field])))
      .join('\n\n'),

  textContextBlock: (data) =>
    withHeading(`Context Block: ${data.label || 'Text'}`, textIn(data.text) || textIn(data.content)) ||
    plainText(data),

  codeFile: ({ filePath, label, language, content }) =>
    withHeading(`Code File: ${filePath || label || 'unknown'}`, fence(textIn(content), textIn(language))),

  shellOutput: ({ command, output }) =>
    withHeading(`Shell Output: ${textIn(command)}`, fence(textIn(output))),

  keystone: ({ content, label }) => withHeading('Keystone Memories', textIn(content) || textIn(label)),
};

/** What a context node tells the model in the classic chat; empty when it has nothing to tell. */
export function describeContext({ type = '', data }: CanvasNode): string {
  return (ownValue(CONTEXT_TEXTS, type) ?? plainText)(data);
}

function withHeading(heading: string, text: string): string {
  return text && `### ${heading}\n${text}`;
}

/** A memo is worth its text; the label only names it. */
function plainText({ text, content, label }: NodeData): string {
  return textIn(text) || textIn(content) || textIn(label);
}
