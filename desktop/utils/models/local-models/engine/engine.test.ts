/*
 * Checks the engine's calculations, and one whole turn, without loading a native model. Tables and
 * sample texts cover the context size, the memory of a Mac, the thought budget, the identity note
 * and the tool schemas. The last two tests depend on the order of their calls: one spends a shared
 * budget for tool results call by call, the other plays turns against a fake session that records
 * each prompt.
 */
import { expect, test } from 'vitest';
import type { LocalChatEvent } from '../local-inference-types.js';
import { playChatTurn } from './chat-turn.js';
import { chooseContextSize } from './context-size.js';
import { sumMacPages } from './free-memory.js';
import { buildLocalModelIdentityNote } from './identity-note.js';
import type { RuntimeModel, RuntimeSession } from './runtime-types.js';
import { thoughtBudget } from './thought-budget.js';
import { readToolArguments, toArgumentsSchema, toGrammarSchema } from './tool-schema.js';
import { createTurnTools } from './turn-tools.js';

const GIB = 1024 ** 3;

// In the second row 7000 + 16,384 gives 23,384, rounded down to a multiple of 256: 23,296. In the
// third, 4 GB less 1 GB of headroom pays for 12,288 tokens at 256 KiB each. The last two rows show
// that 2048 is the floor, even above what memory or the trained window allows.
test.each([
  { promptTokens: 0, responseTokens: 4096, isGenerous: true, freeGB: 10, size: 16_384 },
  { promptTokens: 7000, responseTokens: 4096, isGenerous: true, freeGB: 10, size: 23_296 },
  { promptTokens: 7000, responseTokens: 4096, isGenerous: true, freeGB: 4, size: 12_288 },
  { promptTokens: 1000, responseTokens: 300, freeGB: 10, size: 2304 },
  { promptTokens: 90_000, responseTokens: 300, freeGB: null, size: 32_768 },
  { promptTokens: 7000, responseTokens: 300, freeGB: 0.5, size: 2048 },
  { promptTokens: 7000, responseTokens: 300, freeGB: 10, trainContextSize: 1024, size: 2048 },
])('with $freeGB GB free, $promptTokens tokens get a context of $size', ({ size, freeGB, ...need }) => {
  // Null has to stay null: multiplied, it would become 0 and mean that no memory is free.
  const freeBytes = freeGB === null ? null : freeGB * GIB;
  expect(chooseContextSize({ trainContextSize: 262_144, ...need, freeBytes })).toBe(size);
});

test('on a Mac, memory counts as free that only keeps copies of files', () => {
  const answer = `Mach Virtual Memory Statistics: (page size of 16384 bytes)
Pages free:                                5120.
Pages active:                            370000.
Pages inactive:                          250000.
Pages speculative:                         2000.
Pages wired down:                        120000.`;
  // Free, inactive and speculative pages add up to 5120 + 250,000 + 2000. Active and wired pages
  // stay out.
  expect(sumMacPages(answer)).toBe(257_120 * 16_384);
});

// Up to 128 tokens nothing is left for thoughts. Just above, only the excess is: 150 gives 22. For
// larger answers it is a quarter: 260 gives 65.
test.each([
  [undefined, 0],
  [128, 0],
  [129, 1],
  [150, 22],
  [260, 65],
  [4096, 1024],
])('of %s tokens, %i may go to thoughts', (maxTokens, budget) => {
  expect(thoughtBudget(maxTokens)).toBe(budget);
});

test('a model is told what its file says of it', () => {
  const identity = { filename: 'owl.gguf', declaredName: 'Owl', architecture: 'llama' };
  expect(buildLocalModelIdentityNote(identity)).toContain(
    'is "owl.gguf", and its embedded metadata names it "Owl", its architecture is "llama".',
  );
  const unknown = { ...identity, declaredName: null, architecture: null };
  // The full stop right after the file name proves that the whole clause is dropped, with no comma
  // left behind.
  expect(buildLocalModelIdentityNote(unknown)).toContain('is "owl.gguf". ');
  expect(buildLocalModelIdentityNote(null)).toBe('');
});

test('a schema that no grammar can follow is refused, and never read as "nothing"', () => {
  // Holds what needs translating: `anyOf`, a reference into `definitions`, and an empty schema,
  // which has to become a choice of types.
  const schema = {
    type: 'object',
    properties: { size: { anyOf: [{ type: 'number' }, { $ref: '#/definitions/name' }] }, tags: {} },
    definitions: { name: { type: 'string', maxLength: 100_000 } },
  };
  expect(toGrammarSchema(schema)).toMatchObject({
    properties: {
      size: { oneOf: [{ type: 'number' }, { $ref: '#/$defs/name' }] },
      tags: { oneOf: expect.arrayContaining([{ type: 'string' }]) },
    },
    $defs: { name: { type: 'string' } },
  });
  for (const wrong of [{ type: 'frog' }, { allOf: [{}, {}] }, { $ref: '#/nowhere' }, { not: {} }]) {
    expect(() => toGrammarSchema(wrong)).toThrow('No grammar');
  }
});

test('a model may leave out what a tool does not need', () => {
  const parameters = {
    type: 'object',
    properties: { query: { type: 'string' }, limit: { type: 'integer', description: 'How many' } },
    required: ['query'],
  };
  expect(toArgumentsSchema(parameters)).toMatchObject({
    properties: {
      query: { type: 'string' },
      limit: { description: 'How many', oneOf: [{ type: 'integer' }, { type: 'null' }] },
    },
  });
  // Null stands for "left out" only where the tool does not require the value, so `limit` vanishes
  // and `query` keeps its null.
  expect(readToolArguments({ query: null, limit: null }, parameters)).toEqual({ query: null });
});

test('all results of a turn share one budget, and the user sees them whole', async () => {
  const events: LocalChatEvent[] = [];
  const tools = ['read', 'fail', 'list-available-tools'].map((name) => ({ name, description: `To ${name}` }));
  const { functions } = createTurnTools({
    tools,
    async executeTool(name) {
      if (name === 'fail') throw new Error('No such file');
      return 'x'.repeat(700);
    },
    onEvent: (event) => events.push(event),
    charBudget: 1000,
    runTool: (task) => task(),
  });
  const call = (name: string, args = {}): Promise<string> => functions[name]!.handler(args);

  // The answer names the tools instead of repeating the letter x, so this call is not passed to
  // `executeTool`.
  const list = JSON.parse(await call('list-available-tools', { includeDescriptions: false }));
  expect(list).toMatchObject({ total: 3, tools: [{ name: 'read' }, { name: 'fail' }, {}] });
  expect(await call('fail')).toBe('Error: No such file');
  expect(await call('read')).toBe('x'.repeat(700));
  // The list and the error have cost nothing: 1000 less the 700 of the first reading leaves 300.
  // The next call gets 0, and still a note that says so.
  expect(await call('read')).toMatch(/^x{300}\n\n\[Trimmed .* first 300 of 700 characters from "read"\. /);
  expect(await call('read')).toMatch(/^\n\n\[Trimmed .* first 0 of 700 characters/);
  const results = events.filter((event) => event.type === 'tool-result');
  expect(results.map(({ status }) => status)).toEqual(['success', 'error', 'success', 'success', 'success']);
  // The event carries all 700 characters although the model got none of them.
  expect(results.at(-1)).toMatchObject({ result: 'x'.repeat(700) });
});

test('a model that falls silent after a tool is asked for words once, without tools', async () => {
  const prompts: { text: string; hasTools: boolean }[] = [];
  const session: RuntimeSession = {
    async prompt(text, { functions }) {
      prompts.push({ text, hasTools: Boolean(functions) });
      // Calls the tool as a model would, so that the turn knows that one was used.
      await functions?.look?.handler({});
      // A lone space counts as silence, since the answer is trimmed before it is judged.
      return { text: ' ', isTruncated: false };
    },
    close: async () => {},
  };
  const model = { countTokens: async () => 10, openSession: async () => session } as Partial<RuntimeModel>;
  const play = (tools: { name: string }[]) =>
    playChatTurn(
      {
        messages: [{ role: 'user', content: 'What is there?' }],
        tools,
        executeTool: async () => 'A lighthouse',
        onEvent: () => {},
        signal: new AbortController().signal,
      },
      {
        resident: { filename: 'a.gguf', model: model as RuntimeModel } as never,
        user: { signal: new AbortController().signal, runTool: (task) => task(), leave: () => {} },
        sizeContext: async () => 4096,
      },
    );
  // Gives the first two prompts. The turn after it has no tools, so its blank answer is accepted
  // and nothing is asked again.
  await play([{ name: 'look' }]);
  await play([]);
  expect(prompts).toEqual([
    { text: 'What is there?', hasTools: true },
    { text: expect.stringContaining('Based on the tool results above'), hasTools: false },
    { text: 'What is there?', hasTools: false },
  ]);
});
