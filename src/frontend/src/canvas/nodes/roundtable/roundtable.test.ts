/*
 * Pins down the helpers of the roundtable node: reading a stored configuration, choosing who takes
 * part, finding an answer, splitting and rewriting a synthesis, and exporting a transcript. Most
 * tests hand small literals to a function and compare what comes back. Rewriting a synthesis runs
 * against a test canvas, since it reads one node and changes another, and the failing downloads
 * run against a test server. Many rules are given as tables, where a row sits right at the edge of
 * a rule.
 */
import { expect, test } from 'vitest';
import type { CanvasNode } from '#shared/graph/graph-records.js';
import { createTestCanvas } from '../../controller/test-canvas.js';
import { DEFAULT_CONTEXT_THRESHOLD } from '../../history/memo/model-thresholds.js';
import { startChatServer } from '../../streams/test-chat-server.js';
import { dropKeyless, findThreshold, PARTICIPANTS } from './input/participants.js';
import { countFollowUps, readRoundtableConfig, withFollowUps } from './input/roundtable-config.js';
import { estimateAnswerConfidence } from './response/answer-confidence.js';
import { askForSynthesis, takeSynthesis } from './response/regenerate-synthesis.js';
import { answerOf, participantOf } from './response/roundtable-data.js';
import { splitSynthesisPasses } from './response/synthesis-passes.js';
import { exportRoundtableTranscript } from './transcript/export-transcript.js';
import { buildTranscriptMarkdown } from './transcript/transcript-markdown.js';

/**
 * Awaited at the top level, so the server is up before a test runs. Tests set its replies by path
 * in this map.
 */
const { answers } = await startChatServer();

// A word where a boolean belongs (grok), an empty mode and the field showProcess must leave no
// trace. The expectation is built on the defaults, so it holds when a default changes.
test('a stored configuration keeps what it knows, odd words included, and nothing else', () => {
  const stored = {
    gpt: false,
    grok: 'yes',
    synthesisDepth: 'detailed',
    mode: '',
    rounds: 3,
    showProcess: true,
  };
  const defaults = readRoundtableConfig(undefined);
  expect(readRoundtableConfig(stored)).toEqual({
    ...defaults,
    gpt: false,
    synthesisDepth: 'detailed',
    rounds: 3,
  });
});

// In roundtable mode the first round is no follow-up, so 4 rounds mean 3, and 0 rounds give 0 and
// not -1. Direct mode has none, whatever rounds says. The last two rows check that withFollowUps
// and countFollowUps undo each other.
test.each([
  [{ mode: 'direct', rounds: 3 }, 0],
  [{ mode: 'roundtable', rounds: 4 }, 3],
  [{ mode: 'roundtable', rounds: 0 }, 0],
  [withFollowUps(2), 2],
  [withFollowUps(0), 0],
])('%j means %i follow-up rounds', (fields, count) => {
  expect(countFollowUps({ ...readRoundtableConfig({}), ...fields })).toBe(count);
});

// With no choice stored, a key for openai is enough to leave gemini out although google has a key
// too. Without openai, the participants that do have keys step in. A stored gpt: false counts as a
// choice, so nobody steps in for it.
test.each([
  [{}, ['openai', 'google'], ['gpt']],
  [{}, ['google', 'xai'], ['gemini', 'grok']],
  // What the user has chosen is not chosen anew.
  [{ gpt: false }, ['google', 'xai'], []],
])('of a roundtable with %j, whose keys are of %j, take part: %j', (chosen, keys, participants) => {
  const none = { openai: false, anthropic: false, google: false, xai: false, hasLocalModel: false };
  const availability = { ...none, anyConfigured: true, anyAvailable: true, lumora: true, loaded: true };
  // Starts from no keys at all and turns on the providers of the row, so a row lists only what it
  // has.
  const withKeys = { ...availability, ...Object.fromEntries(keys.map((id) => [id, true])) };
  const config = dropKeyless(readRoundtableConfig(chosen), withKeys);
  // The filter follows the order of PARTICIPANTS, so the names expected in a row must be in that
  // order too.
  expect(PARTICIPANTS.filter((participant) => config[participant])).toEqual(participants);
});

test('the context is full when the smallest participant says so', () => {
  const models = { openai: 'gpt-4.1', anthropic: 'claude-sonnet-5', google: 'gemini-x' };
  const config = readRoundtableConfig({ gpt: true, claude: true });
  // Of gpt and claude the smaller threshold decides, here 96,000 for gpt. With gpt gone it rises
  // to 700,000, and for local, which has no entry in models, the default is expected.
  expect(findThreshold(config, models)).toBe(96_000);
  expect(findThreshold({ ...config, gpt: false }, models)).toBe(700_000);
  expect(findThreshold({ ...config, gpt: false, claude: false, local: true }, models)).toBe(
    DEFAULT_CONTEXT_THRESHOLD,
  );
});

// The provider decides and not the name of the model: my-gpt.gguf has "gpt" in its name and still
// speaks as local, while o9 speaks as gpt.
test.each([
  [{ provider: 'local', model: 'my-gpt.gguf' }, 'local'],
  [{ provider: 'openai', model: 'o9' }, 'gpt'],
  [{ provider: 'xai', model: 'grok-4' }, 'grok'],
])('%j speaks as %s', (result, participant) => expect(participantOf(result)).toBe(participant));

// An empty text does not hide an older response. In a thread the last entry counts, so one that
// ends in a tool call has no answer yet, and the earlier "First" must not be taken for it.
test('an answer is found under its older names, and at the end of its thread', () => {
  expect(answerOf({ text: '', response: 'Old' })).toBe('Old');
  expect(answerOf({ thread: [{ text: 'First' }, { text: 'Last' }] })).toBe('Last');
  expect(answerOf({ thread: [{ text: 'First' }, { type: 'toolCall', name: 'fs-read' }] })).toBe('');
});

// Length alone lifts an answer: 300 characters are still low, 301 are med and 900 are high.
// Hedging words such as "maybe" and "could" bring the long one down to med.
test.each([
  ['x'.repeat(900), 'high'],
  [`${'x'.repeat(900)} maybe it could`, 'med'],
  ['x'.repeat(301), 'med'],
  ['x'.repeat(300), 'low'],
])('confidence', (text, confidence) => expect(estimateAnswerConfidence(text)).toBe(confidence));

// Headings are known in bold and with hashes, and their marks and colon do not end up in the
// title. The critique stands before the draft here, and that order must be kept. What precedes the
// first heading is the header.
test('the steps of a synthesis come in the order of its text', () => {
  expect(splitSynthesisPasses('Hi\n**Self-critique:** short\n## Draft synthesis:\nlong\n')).toEqual({
    header: 'Hi',
    passes: [
      { title: 'Self-critique', text: 'short' },
      { title: 'Draft synthesis', text: 'long' },
    ],
  });
  expect(splitSynthesisPasses('Plain')).toEqual({ header: 'Plain', passes: [] });
});

const node = (id: string, type: string, data: CanvasNode['data']): CanvasNode => ({
  ...{ id, type, data },
  position: { x: 0, y: 0 },
});

// Both rows use the same node data, so only the type of the asking node makes the difference. The
// first type passes on the user's message and depth, while claudeInput sends a fixed prompt and
// the depth "basic", though its node says "deep".
test.each([
  ['enhancedLumoraInput', { message: 'Where to?', roundtableConfig: { synthesisDepth: 'deep' } }],
  [
    'claudeInput',
    { message: 'Review the following model responses', roundtableConfig: { synthesisDepth: 'basic' } },
  ],
])('a synthesis is written again over the same answers, asked from %s', (type, question) => {
  const roundtableResults = [{ text: 'North' }];
  const { canvas } = createTestCanvas({
    nodes: [
      node('in', type, { userMessage: 'Where to?', roundtableConfig: { synthesisDepth: 'deep' } }),
      node('out', 'enhancedLumoraResponse', {
        content: 'Old',
        roundtableResults,
        runId: 'r1',
        error: 'Late',
      }),
    ],
    edges: [{ id: 'e', source: 'in', target: 'out' }],
  });
  const place = { currentGraphId: 'test-graph', currentProjectId: 'test-project' };
  const request = { synthesisOnly: true, turnId: 'out', roundtableResults, ...place, ...question };
  expect(askForSynthesis(canvas, 'out')).toEqual(request);

  const excuse = { response: 'None', synthesisError: 'Overloaded' };
  // A synthesisError wins even when a response comes with it, and it must throw before the node is
  // touched, so the old text is still there afterwards.
  expect(() => takeSynthesis(canvas, 'out', excuse)).toThrow('Overloaded');
  expect(canvas.getNode('out')?.data.content).toBe('Old');
  // Success replaces the text and clears the earlier error. The node keeps its answers and the run
  // id r1, although the reply brings r2.
  takeSynthesis(canvas, 'out', { response: 'New', runId: 'r2' });
  expect(canvas.getNode('out')?.data).toMatchObject({
    content: 'New',
    roundtableResults,
    runId: 'r1',
    error: undefined,
  });
});

// The first row fails by its status, which shows in the message. The second arrives with status
// 200 but is not JSON, so it must be caught by looking at the body.
test.each([
  ['Not found', 404, 'Failed to load transcript (404)'],
  ['<html>', 200, 'The transcript cannot be read'],
])('a transcript that comes as %j is no file to save', async (body, status, reason) => {
  answers.set('/api/roundtable/transcripts/r1', (reply) => reply.writeHead(status).end(body));
  await expect(exportRoundtableTranscript('r1', 'json')).rejects.toThrow(reason);
});

// The first result has both a thread and a text. "North" must appear once, as the last round, and
// not again as the answer. The second result has no thread, so its text is printed.
test('a transcript can be read', () => {
  const thread = [{ text: 'Let me see' }, { type: 'toolCall', name: 'fs-read' }, { text: 'North' }];
  const markdown = buildTranscriptMarkdown({
    runId: 'r1',
    durationMs: 12_345,
    orchestrator: { provider: 'anthropic' },
    input: { message: 'Where to?' },
    results: [{ provider: 'openai', model: 'gpt-5.5', text: 'North', thread }, { text: 'South' }],
    synthesis: 'Both',
    costBreakdown: { total: 0.0084 },
  });
  // Runs of line breaks are folded into one, so this compares the content and leaves the blank
  // lines out of it.
  expect(markdown.replace(/\n+/g, '\n').split('\n')).toEqual([
    '# Roundtable Transcript',
    '**Run ID:** `r1`',
    '**Duration:** 12.3s',
    '**Orchestrator:** anthropic / ?',
    '---',
    '## Prompt',
    'Where to?',
    '## Model Responses',
    '### openai — gpt-5.5',
    ...['**Round 1:**', 'Let me see', '**Round 2:**', 'Tool: fs-read', '**Round 3:**', 'North'],
    '### ? — ?',
    'South',
    '---',
    '## Synthesis',
    'Both',
    '---',
    '*Estimated cost: $0.0084*',
  ]);
  // Compared to the letter, blank lines included: an empty run still gives a title, a run id and a
  // closing rule, and no empty sections.
  expect(buildTranscriptMarkdown({})).toBe('# Roundtable Transcript\n\n**Run ID:** `unknown`\n\n---\n');
});
