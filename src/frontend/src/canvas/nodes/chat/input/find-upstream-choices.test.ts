/*
 * Checks which options an input node finds by walking back along the edges, and which nodes count
 * as a chat before it. Small graphs are built with `answer` and `edge`.
 */
import { expect, test } from 'vitest';
import { findUpstreamChoices, isChatLinked } from './find-upstream-choices.js';

const answer = (id: string, content = '', type = 'claudeResponse') => ({
  id,
  type,
  position: { x: 0, y: 0 },
  data: { content },
});
const edge = (source: string, target: string) => ({ id: `${source}-${target}`, source, target });

function choicesIn(content: string): string[] {
  const nodes = [answer('answer', content), answer('input')];
  return findUpstreamChoices('input', nodes, [edge('answer', 'input')]).map(
    ({ letter, label }) => `${letter} ${label}`,
  );
}

// Letters may repeat and small ones do not count. A label ends before a dash, so `Keep going — it
// is faster` is cut to `Keep going`.
test.each([
  ['A) Yes\nB) No', ['A Yes', 'B No']],
  ['A) Yes\n**B)** Keep going — it is faster', ['A Yes', 'B Keep going']],
  ['A) Re-run the tests\nA) ✅ Approve\nC. Try again', ['A Re', 'A Approve', 'C Try again']],
  ['🅐Alpha\n🅱 Beta', ['A Alpha', 'B Beta']],
  ['A) Übersetzen\nB) 続ける', ['A Übersetzen', 'B 続ける']],
  ['a) yes\nb) no', []],
  ['**A)** Yes\n**B)** No', []],
])('%j', (content, choices) => expect(choicesIn(content)).toEqual(choices));

test('the nearest answer with options counts, along the first edge, and circles end', () => {
  const nodes = [answer('far', 'A) Far'), answer('near', 'no options'), answer('other', 'A) Other')];
  // `near` is the first edge into the input and has no options, so the walk goes on to `far` and
  // passes over `other`, though that one is closer.
  const edges = [edge('near', 'input'), edge('other', 'input'), edge('far', 'near')];
  expect(findUpstreamChoices('input', nodes, edges)).toEqual([{ letter: 'A', label: 'Far' }]);
  const circle = [edge('near', 'input'), edge('input', 'near')];
  expect(findUpstreamChoices('input', [...nodes, answer('input')], circle)).toEqual([]);
});

// Choosing an option uses up the whole offer, while a question in between leaves both options
// open.
test.each([
  ['I choose B) Train', []],
  ['What does the ferry cost?', ['A', 'B']],
])('after "%s" the options %j are left', (userMessage, letters) => {
  const message = { id: 'message', type: 'claudeInput', position: { x: 0, y: 0 }, data: { userMessage } };
  const nodes = [answer('offer', 'A) Ferry\nB) Train'), message, answer('reply', 'All right.')];
  const edges = [edge('offer', 'message'), edge('message', 'reply'), edge('reply', 'input')];
  expect(findUpstreamChoices('input', nodes, edges).map(({ letter }) => letter)).toEqual(letters);
});

test('only chat nodes make a conversation to go on with', () => {
  const nodes = [answer('chat'), answer('file', '', 'file')];
  expect(isChatLinked('input', nodes, [edge('file', 'input')])).toBe(false);
  // One chat among the incoming edges is enough, even behind a file.
  expect(isChatLinked('input', nodes, [edge('file', 'input'), edge('chat', 'input')])).toBe(true);
});
