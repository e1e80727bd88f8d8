import { expect, test } from 'vitest';
import type { ProposedToolCall } from '../model-rounds/model-round.js';
import { type FinishedRound, playToolLoop, type ToolLoop } from './tool-loop.js';
import { SYNTHESIS_NOTE } from './tool-loop-notices.js';

const call = (name: string, args = {}): ProposedToolCall => ({ name, arguments: args });
const save = call('write_file_content', { filePath: 'a.md', content: 'Tea' });

/** Plays a model that makes these calls, answer by answer, and goes on with the last ones for as long as it is let. */
async function play(
  answers: ProposedToolCall[][],
  runTool: (call: ProposedToolCall) => unknown = () => 'Done',
  options: Partial<ToolLoop<number>> = {},
) {
  const ran: string[] = [];
  const mayCallTools: boolean[] = [];
  const told: FinishedRound<number>[] = [];
  const end = await playToolLoop<number>({
    async askModel(isOffered) {
      const answer = mayCallTools.push(isOffered);
      return { answer, calls: answers[answer - 1] ?? answers.at(-1)! };
    },
    tellModel: (round) => void told.push(round),
    async runCall(call) {
      ran.push(call.name);
      const result = runTool(call);
      return { call, result, isError: result === 'Failed' };
    },
    limits: { steps: 20 },
    ...options,
  });
  return { ran, mayCallTools, told, end, results: told.flatMap(({ results }) => results) };
}

test.each([
  ['a write', {}, save, 1, 'NOT run again'],
  ['a read', {}, call('fs-read'), 1, 'It was not run again; the result is unchanged:\nDone'],
  ['a read that may have changed', { readsAgain: true }, call('fs-read'), 3, 'Done'],
])('%s that is repeated brings the turn to its end', async (_case, options, repeated, times, told) => {
  const { ran, results, ...turn } = await play([[repeated]], undefined, options);
  expect(ran).toHaveLength(times);
  expect(results[1]?.result).toContain(told);
  expect(turn.mayCallTools).toEqual([true, true, true, false]);
  expect(turn.told.at(-1)?.remarks).toBe(SYNTHESIS_NOTE);
  expect(turn.end).toBe('answered');
});

test('what has failed may be tried again, though not for ever, and what has worked is not repeated', async () => {
  let freeSpace = 0;
  const mended = await play([[save]], () => (freeSpace++ > 0 ? 'Saved' : 'Failed'));
  expect(mended.results.slice(0, 3).map(({ result }) => result)).toEqual([
    'Failed',
    'Saved',
    expect.stringContaining('NOT run again, to avoid a duplicate side effect. Earlier receipt:\nSaved'),
  ]);
  expect(mended.ran).toHaveLength(2);
  const broken = await play([[save]], () => 'Failed');
  expect([broken.ran.length, broken.end]).toEqual([3, 'answered']);
});

test.each([
  [false, ['fs-read', 'write_file_content']],
  [true, ['fs-read']],
])(
  'Stop lets a tool end, and then asks the model no more (also between tools: %s)',
  async (stopsBetweenTools, expected) => {
    const stop = new AbortController();
    const { ran, results, mayCallTools, end } = await play(
      [[call('fs-read'), save]],
      () => stop.abort() ?? 'Done',
      {
        signal: stop.signal,
        stopsBetweenTools,
      },
    );
    expect(ran).toEqual(expected);
    expect(results[0]?.result).toBe('Done');
    expect([mayCallTools.length, end]).toEqual([1, 'stopped']);
  },
);

test('large results are cut to what a model can hold, alone and together', async () => {
  const sizes: Record<string, number> = { huge: 3_000_000, small: 5000 };
  const run = ({ name }: ProposedToolCall) => ({ text: 'x'.repeat(sizes[name] ?? 0) });
  const single = await play([[call('huge'), call('small')], []], run);
  const [huge, small] = single.results.map(({ result }) => result);
  expect(huge).toMatch(/^\{"text":"x{59991}\n\n\[The result goes on: it has 3000011 characters\./);
  expect(small).toEqual({ text: 'x'.repeat(5000) });

  const pages = Array.from({ length: 9 }, (_, page) => call(page ? 'huge' : 'small', { page }));
  const many = await play([pages, []], run);
  expect(many.results[0]?.result).toEqual(small);
  const lengths = many.results.map(({ result }) => JSON.stringify(result).length);
  expect(Math.min(...lengths.slice(1))).toBeGreaterThan(29_000);
  expect(lengths.reduce((sum, length) => sum + length)).toBeLessThan(242_000);
});
