/*
 * Follows one file through a conversation that branches, to show that each message tells the file
 * as its own thread left it. The list ends with a4, which leads back over a3 to a1, so a2 is the
 * branch that was left.
 */
import { expect, test } from 'vitest';
import { createLeftOut } from '#shared/imports/left-out.js';
import { readConversation } from './read-conversation.js';

const FIRST = '00000000-0000-4000-8000-000000000000';

test('a letter that Claude has changed is told as it then was, by the thread that it belongs to', () => {
  const write = (uuid: string, parent_message_uuid: string, ...inputs: object[]) => ({
    uuid,
    parent_message_uuid,
    sender: 'assistant',
    created_at: '2026-10-04T18:00:00Z',
    content: inputs.map((input) => ({ type: 'tool_use', name: 'write', input })),
  });
  // No whole text is given, so the result depends on what the messages before it wrote.
  const change = (old_str: string, new_str: string) => ({ path: 'a.md', old_str, new_str });
  const conversation = {
    uuid: 'c1',
    chat_messages: [
      write('a1', FIRST, { path: 'a.md', file_text: 'Dear Ada, in 2027.' }),
      write('a2', 'a1', change('in 2027', 'never')),
      write('a3', 'a1', change('Ada', 'Bo'), change('2027', '2028')),
      write('a4', 'a3', change('gone by hand', 'Yours')),
    ],
  };
  const context = { projects: new Map(), includeProjectContext: false, leftOut: createLeftOut() };
  const { messages, listLeft } = readConversation(conversation, 0, context);
  // In a3 only the second change shows the file, as it includes the first. The passage that a4
  // replaces is not in the file, so its replacement stands alone.
  expect(messages.map(({ content }) => content)).toEqual([
    '[Tool: write]\nDear Ada, in 2027.',
    '[Tool: write]\n[Tool: write]\nDear Bo, in 2028.',
    '[Tool: write]\nYours',
  ]);
  expect(messages[1]!.earlierContent).toBe('[Tool: write]\n[Tool: write]');
  // Had a2 and a3 shared their files, "2027" would be gone before a3 could change it.
  expect(listLeft().map(({ content }) => content)).toEqual(['[Tool: write]\nDear Ada, never.']);
  // Also where the call that wrote it first has the fields of a change, which hold nothing.
  const first = write('a5', FIRST, { id: 'a', content: 'Dear Ada', old_str: null, new_str: null });
  const other = readConversation({ uuid: 'c2', chat_messages: [first] }, 1, context).messages[0]!;
  expect(other.earlierContent ?? other.content).toBe('[Tool: write]\nDear Ada');
});
