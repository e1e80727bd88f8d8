import { expect, test } from 'vitest';
import { detectHallucinationPatterns } from './detect-hallucinations.js';
import { buildHarnessNote } from './harness-note.js';
import { readRequestKind } from './request-kind.js';
import { detectUserIntendsToolUse } from './tool-intent.js';

/** Long enough to be an answer. */
const FILLER = ' That is all there is to say about this for the moment.';

test.each([
  [
    'I moved Orch-ABC123 and then orch-abc123.',
    { type: 'fabricated-node-id', matches: ['orch-abc123'], count: 2 },
  ],
  [
    'See note-a1b2c3 for our decision-making.',
    { type: 'fabricated-node-id', matches: ['note-a1b2c3', 'decision-making'], count: 2 },
  ],
  [
    '`list_canvas_nodes` gave three results.',
    { type: 'tool-name-mention-without-call', tools: ['list_canvas_nodes'] },
  ],
  ['there are a couple nodes', { type: 'canvas-perception-claim', match: 'there are a couple nodes' }],
  ['I can see several nodes', { type: 'canvas-perception-claim', match: 'I can see several nodes' }],
  ['Well, the canvas has 3 nodes', { type: 'canvas-perception-claim', match: 'the canvas has' }],
  ['I ran the task.', { type: 'tool-action-claim-without-call', match: 'I ran the task' }],
  [
    "I've just filed a quick\nnote",
    { type: 'tool-action-claim-without-call', match: "I've just filed a quick\nnote" },
  ],
  ["I'm saving the page.", { type: 'tool-action-claim-without-call', match: 'saving the page' }],
  ['The result was: "ok"', { type: 'tool-action-claim-without-call', match: 'result was: "' }],
  [
    'Your notes have been successfully merged.',
    { type: 'tool-action-claim-without-call', match: 'have been successfully merged' },
  ],
  [
    '(For the record, I executed 2 real tool calls in this turn.)',
    { type: 'tool-action-claim-without-call', match: 'For the record, I executed' },
  ],
  [
    'As noted before.Next, let me check the draft.',
    { type: 'thinking-seam-with-intent', seams: 1, seamSource: 'period-glue', intent: 'let me check' },
  ],
])('%j tells of tool use', (reply, signal) => {
  expect(detectHallucinationPatterns(reply + FILLER, [])).toEqual({ signals: [signal] });
  expect(detectHallucinationPatterns(reply + FILLER, [{}])).toBeNull();
});

test.each([
  'Good decision-making in a turn-based game takes notes.',
  'gpt-4o and claude-sonnet answer alike; see note-2024 and response-1990s.',
  'I ran out of ideas, so I created a rough plan.',
  'there are a couple of nodes',
  'Creating a page takes a minute. Running the run now.',
  'List_Canvas_Nodes is no tool.',
  'The log says `it has been successfully saved`.',
  'Let me check my reasoning.Then I go on. Let me just quickly check.Done.',
  'U.S.A. and 3.5 percent: let me check the draft.',
  '```\nlet me check.Then\n```',
])('%j is an ordinary answer', (reply) => {
  expect(detectHallucinationPatterns(reply + FILLER, [], 'please delete the note')).toBeNull();
});

test.each([
  ['', 0],
  ['Done!', 5],
  ['x'.repeat(49), 49],
  ['x'.repeat(50), undefined],
  ['Which of the three notes?', undefined],
])('a reply of %j to a request for an action', (reply, textLength) => {
  const signal = { type: 'silent-skip-with-intent', textLength, userIntentTypes: ['action-intent'] };
  const expected = textLength === undefined ? null : { signals: [signal] };
  expect(detectHallucinationPatterns(reply, [], 'please delete the note')).toEqual(expected);
  expect(detectHallucinationPatterns(reply, [], 'thanks!')).toBeNull();
});

const SCHEDULE = 'I updated the schedule';

test.each([
  [['Help me write to my landlord'], `Good evening. ${SCHEDULE}, as you wished.`],
  [['Write a mail to Bob about the schedule', 'Mention the note as well'], `${SCHEDULE} and the note.`],
  [['How do I apologise to Bob?'], `You could say: "${SCHEDULE}. Sorry!"`],
  [['Frau Lund braucht Bescheid, auf Englisch'], `Dear Ms Lund, ${SCHEDULE}.`],
  [['What should be in my notes for Bob?'], `Only this:\n\nHi Bob,\n\n${SCHEDULE}.\n\nBest, Ada\n`],
  [['What became of the project?'], 'Curie ran the project for years, and then wrote it all down.'],
  [['Who did what last week?'], 'Bob updated the schedule. You saved the note.'],
  [['Explain HTTP'], 'Once the request completed, the response was: "ok". There are two nodes in between.'],
  [['What tools do you have?'], 'With add_note I can add notes.'],
])('to %j, %j is ordinary writing', (messages, reply) => {
  const request = readRequestKind(messages);
  expect(detectHallucinationPatterns(reply + FILLER, [], messages.at(-1), { request })).toBeNull();
});

test.each([
  [['My dog is called Rex'], "How lovely! I've saved a note about him."],
  [['Make the page shorter', 'Yes, do it'], 'Updated the page: it reads better now.'],
  [['Write a mail to Bob', 'Now put it on the page'], "I've added it to the page."],
  [['How many nodes are there?'], 'There are three nodes, all of them notes.'],
])('to %j, %j is a claim', (messages, reply) => {
  const request = readRequestKind(messages);
  expect(detectHallucinationPatterns(reply + FILLER, [], '', { request })).not.toBeNull();
});

test('what came with the turn decides with the text', () => {
  const screenshot = `As screenshot_current_view shows, all is well.${FILLER}`;
  expect(detectHallucinationPatterns(screenshot, [], '', { hasAttachedImage: true })).toBeNull();
  expect(detectHallucinationPatterns(screenshot, [])).not.toBeNull();
  expect(
    detectHallucinationPatterns('Let me check the draft. It is fine.', [], '', { textSeams: 2 }),
  ).toEqual({
    signals: [
      { type: 'thinking-seam-with-intent', seams: 2, seamSource: 'stream-blocks', intent: 'Let me check' },
    ],
  });
});

const gap = (length: number) => `search ${'x'.repeat(length - 2)} notes`;

test.each([
  ['delete the note and clear the board', ['delete the note', 'clear the board']],
  ["what's on my canvas?", ["what's on my canvas"]],
  ['if we remove the node', ['remove the node']],
  ['would  delete the note', ['delete the note']],
  ['run list_canvas_nodes then remove_node', ['list_canvas_nodes']],
  ['kick off another orchestration', ['kick off another orchestration']],
  [gap(40), [gap(40)]],
  [gap(41), []],
  ['search. memory', []],
  ['I would delete the note', []],
  ['show me all the nodes', []],
  ['what is on the canvas', []],
  ['thanks!', []],
])('%j asks for %j', (message, found) => {
  const signals = detectUserIntendsToolUse(message)?.signals ?? [];
  expect(signals.map((signal) => ('tool' in signal ? signal.tool : signal.phrase))).toEqual(found);
});

test('the note tells the model what it did and whether it may answer without a tool', () => {
  const tools = ['add_note', 'move_node'];
  const kept = buildHarnessNote([{ type: 'tool-name-mention-without-call', tools }], { enforced: false });
  expect(kept).toContain("\nDetected: mentioned add_note, move_node in prose but didn't call them.\n");
  expect(kept).not.toContain('tool_choice');
  expect(kept).toMatch(/[^\n]\n$/);

  const draftSnippet = `I  did\nit. ${'x'.repeat(300)}`;
  const discarded = buildHarnessNote([], { enforced: true, draftSnippet });
  expect(discarded).toContain(`\nThe discarded draft began: "I did it. ${'x'.repeat(230)}". `);
  expect(discarded).not.toContain('Detected: ');
  expect(discarded).toContain('`tool_choice: "any"`');
  expect(buildHarnessNote([], { enforced: true, draftSnippet: ' \n' })).toContain('was empty or near-empty');
});
