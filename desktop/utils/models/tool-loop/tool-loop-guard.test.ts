import { expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import type { ProposedToolCall } from '../model-rounds/model-round.js';
import { createToolLoopGuard, toolSignature } from './tool-loop-guard.js';
import { buildArgsErrorNotice, buildBlockNotice, buildReplayNotice } from './tool-loop-notices.js';

const call = (name: string, args: JsonRecord = {}, argsError?: string): ProposedToolCall => ({
  name,
  arguments: args,
  argsError,
});

/** Plans a round and runs what may run, as the chat routes do; gives the actions. */
function playRound(guard: ReturnType<typeof createToolLoopGuard>, ...calls: ProposedToolCall[]) {
  const { plan, synthesize, stagnantRounds } = guard.beginRound(calls);
  for (const { action, sig, call } of plan) {
    if (action === 'execute') {
      guard.recordExecuted(sig, { toolId: 't1', name: call.name, args: call.arguments, result: 'done' });
    }
  }
  return { actions: plan.map(({ action }) => action).join(), synthesize, stagnantRounds };
}

const read = call('fs-read', { path: 'a', options: { from: 1, to: [2, 3] } });
const sameRead = call('fs-read', { options: { to: [2, 3], from: 1 }, path: 'a' });
const write = call('write_file_content', { path: 'a' });
const mcpCall = call('my-server-tool', { a: 1 });

test.each<[string, ProposedToolCall[][], string[]]>([
  ['a repeated read is replayed, whatever its key order', [[read], [sameRead]], ['execute', 'replay']],
  [
    'other arguments are another call',
    [[read], [call('fs-read', { path: 'a', options: { from: 1, to: [3, 2] } })]],
    ['execute', 'execute'],
  ],
  ['a write lets reads run again', [[read], [write], [read]], ['execute', 'execute', 'execute']],
  [
    'files are searched again after a change',
    [[call('search_files')], [write], [call('search_files')]],
    ['execute', 'execute', 'execute'],
  ],
  ['no other write lets a write run again', [[write], [mcpCall], [write]], ['execute', 'execute', 'block']],
  ['an unknown tool counts as a write', [[mcpCall], [mcpCall]], ['execute', 'block']],
  ['repeats within one reply count too', [[read, read, write, write]], ['execute,replay,execute,block']],
  [
    'a tool can read or write by its action',
    [
      [call('lumora-keystone-review', { action: 'List' })],
      [call('lumora-keystone-review', { action: 'List' })],
      [call('lumora-keystone-review', { action: 'approve' })],
      [call('lumora-keystone-review', { action: 'approve' })],
    ],
    ['execute', 'replay', 'execute', 'block'],
  ],
  [
    'malformed calls never run and never match',
    [[call('fs-read', {}, 'broken'), call('fs-read', {}, 'broken'), call('fs-read')]],
    ['argsError,argsError,execute'],
  ],
])('%s', (_name, rounds, actions) => {
  const guard = createToolLoopGuard();
  expect(rounds.map((calls) => playRound(guard, ...calls).actions)).toEqual(actions);
});

test('two rounds in a row without anything new end the tool calls', () => {
  const guard = createToolLoopGuard();
  const broken = call('fs-read', {}, 'broken');
  const rounds = [[read], [read], [read, mcpCall], [broken], [mcpCall], [mcpCall]];
  const stops = rounds.map((calls) => playRound(guard, ...calls).synthesize);
  expect(stops).toEqual([false, false, false, false, true, true]);
  expect(playRound(guard)).toMatchObject({ synthesize: false, stagnantRounds: 0 });
  expect(guard.state()).toMatchObject({ round: 7, writesExecuted: 1 });
});

test('arguments that are no object sign like none', () => {
  expect([null, undefined, '{"a":1}', {}].map((args) => toolSignature('a', args))).toEqual(
    Array(4).fill('a:{}'),
  );
  expect(toolSignature('a', { c: undefined, b: [null, 'x'] })).toBe('a:{"b":[null,"x"],"c":null}');
});

test('notices carry the earlier result, as much of it as is useful', () => {
  const guard = createToolLoopGuard();
  const [, repeat] = guard.beginRound([read, read]).plan;
  expect(buildReplayNotice('fs-read', repeat!.matched)).toMatch(
    /this turn\. It was not run again; .*:\n\n\nDo not/,
  );

  const matched = { toolId: 't1', result: 'x'.repeat(20_000) };
  expect(buildReplayNotice('fs-read', matched)).toContain(` (call t1). It was not run again`);
  expect(buildReplayNotice('fs-read', matched)).toMatch(/[^x]x{12000}…\n\n/);
  expect(buildReplayNotice('fs-read', { result: 'x'.repeat(12_000) })).toMatch(/[^x]x{12000}\n\n/);
  expect(buildBlockNotice('a', matched)).toMatch(/[^x]x{4000}…\n\n/);
  expect(buildBlockNotice('a', { result: { ok: true } })).toContain('\n{"ok":true}\n\n');
  expect(buildArgsErrorNotice('a', 'x'.repeat(500))).toMatch(/\(x{300}\)/);
  // Half an emoji makes a provider refuse the request.
  expect(buildReplayNotice('a', { result: 'ab😀' }, { maxChars: 3 })).toContain('\nab…\n');
});
