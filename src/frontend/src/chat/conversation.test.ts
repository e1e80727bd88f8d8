/*
 * Small graphs written as text are read through `readConversation`, and the result is reduced to
 * ids so that a case fits on one line. `read` builds nodes and edges from the text, takes the
 * first chain that `findConversationChains` returns, and flattens messages, forks, end and open
 * input into strings. The cases cover which nodes count as messages, which branch is followed,
 * what makes a fork, and where the next message is written.
 */
import { expect, test } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { findConversationChains } from '../canvas/transcripts/conversation-chains.js';
import { readConversation } from './conversation.js';

const TYPES: Record<string, string> = {
  q: 'claudeInput',
  a: 'claudeResponse',
  t: 'toolCall',
  c: 'textContextBlock',
  f: 'codeFile',
  // Waits for its first message.
  i: 'gptInput',
};

/** "q1-a1 a1-q2": nodes of the type that their names begin with, each later than the one before it. */
function read(text: string, branchId?: string) {
  const edges = text.split(' ').map((id) => {
    const [source, target] = id.split('-') as [string, string];
    return { id, source, target };
  });
  // The order of first mention sets both place and time, so a node named later is lower and newer.
  // Times are compared as text, so a graph must stay within ten nodes: index 10 would give
  // "2026-03-010", which sorts before "2026-03-02".
  const nodes = [...new Set(text.split(/[ -]/))].map((id, index): CanvasNode => {
    const data = {
      q: { userMessage: id, interactionState: 'sent' },
      a: { content: id },
      f: { createdBy: 'auto-extract', filePath: id },
    }[id[0]!];
    return {
      id,
      type: TYPES[id[0]!]!,
      position: { x: index, y: index },
      data: { label: id, timestamp: `2026-03-0${index}`, ...data },
    };
  });
  const { nodeIds } = findConversationChains(nodes, edges)[0]!;
  const conversation = readConversation({
    nodes,
    edges,
    nodeIds,
    branchId,
    // Only `i1` ever holds text, so a case chooses between a written and an empty input by the
    // name it uses.
    hasText: ({ id }) => id === 'i1',
  });
  const { messages, forks, end, openInput } = conversation;
  return {
    messages: messages.map(({ id }) => id).join(' '),
    forks: [...forks].map(([id, { ways, current }]) => `${id}: ${ways[current]} of ${ways.join(' ')}`),
    end: end?.id,
    next: openInput?.id,
  };
}

// `toMatchObject` checks just the fields that a case lists. In the circle each message leads to
// another, so none is last, and the newest one, `q2`, becomes the end.
test.each([
  [
    'context and tools are part of it, what waits to be sent is not',
    'c1-q1 q1-t1 t1-a1 a1-i2',
    { messages: 'c1 q1 t1 a1', end: 'a1', next: 'i2' },
  ],
  ['the next message is where something has been written', 'q1-a1 a1-i1 a1-i2', { end: 'a1', next: 'i1' }],
  [
    'a message that was only added on the canvas does not change who answers',
    'q1-a1 a1-i2 a1-i3',
    { next: 'i2' },
  ],
  ['code is in the answer that it was taken from', 'q1-a1 a1-f1', { messages: 'q1 a1', next: undefined }],
  [
    'of several branches the newest is read',
    'q1-a1 a1-q2 q2-a2 a1-q3 q3-a3 a2-i1',
    {
      messages: 'q1 a1 q3 a3',
      forks: ['a1: q3 of q2 q3'],
      end: 'a3',
      next: undefined,
    },
  ],
  [
    'branches that meet again are one conversation',
    'q1-a1 q1-a2 a1-q2 a2-q2',
    {
      messages: 'q1 a1 a2 q2',
      forks: [],
    },
  ],
  [
    'a note that several messages are told is no fork',
    'c1-q1 q1-a1 a1-q2 c1-q2 a1-q3',
    { forks: ['a1: q3 of q2 q3'] },
  ],
  ['a circle can still be read', 'c1-q1 q1-a1 a1-q2 q2-a1', { messages: 'c1 q1 a1 q2', end: 'q2' }],
])('%s', (_name, graph, expected) => expect(read(graph)).toMatchObject(expected));

test('another branch is read from the node that the user chooses', () => {
  // `a2` and `a3` both end a branch; only `a2` comes after `q2`, so it wins although `a3` is
  // newer.
  expect(read('q1-a1 a1-q2 q2-a2 a1-q3 q3-a3 a2-i1', 'q2')).toMatchObject({
    messages: 'q1 a1 q2 a2',
    forks: ['a1: q2 of q2 q3'],
    next: 'i1',
  });
});

test('a question that is written anew has the conversation up to there, and a way back', () => {
  expect(read('q1-a1 a1-q2 q2-a2 a2-i2 a1-i1', 'i1')).toMatchObject({
    messages: 'q1 a1',
    forks: ['a1: i1 of q2 i1'],
    next: 'i1',
  });
  // It is found again from the other way.
  expect(read('q1-a1 a1-q2 q2-a2 a2-i2 a1-i1')).toMatchObject({
    messages: 'q1 a1 q2 a2',
    forks: ['a1: q2 of q2 i1'],
    next: 'i2',
  });
});
