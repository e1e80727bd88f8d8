import { expect, test } from 'vitest';
import { groupToolTurns } from './group-tool-turns.js';
import { formatToolCallForHistory, type ToolCallRecord } from './tool-call-text.js';

const memories = (count: number, length: number) =>
  Array.from({ length: count }, (_, index) => ({ id: `m${index}`, content: 'x'.repeat(length) }));
const found = (result: object): ToolCallRecord => ({ toolName: 'memory-search', toolResult: result });

test.each<[ToolCallRecord, string]>([
  [{ toolName: 'x', status: 'blocked' }, '[Tool: x] not executed — duplicate of an earlier call this turn'],
  [
    { toolName: 'x', status: 'blocked', toolResult: { reason: 'twice', matchedToolId: 't1' } },
    '[Tool: x] not executed — twice (same as call t1)',
  ],
  [
    { status: 'unknown' },
    '[Tool: unknown] result not captured (status unknown — do not assume it succeeded)',
  ],
  [
    { toolName: 'write_file_content', toolArgs: '{"filePath":"a.md"}', toolResult: { size: 2048 } },
    '[Tool: write_file_content] Wrote "a.md" (2KB)',
  ],
  [
    { toolName: 'find_and_replace', toolArgs: { path: 'a.md' }, toolResult: { replacements: 3 } },
    '[Tool: find_and_replace] 3 replacement(s) in "a.md"',
  ],
  [
    { toolName: 'write_file_content', toolArgs: { path: 'a.md' }, toolResult: { error: 'Disk full' } },
    '[Tool: write_file_content] Error: Disk full',
  ],
  [
    { toolName: 'write_file_content', toolArgs: { path: 'a.md' }, toolResult: 'No', status: 'error' },
    '[Tool: write_file_content] error on "a.md"',
  ],
  [{ toolName: 'web', toolResult: { error: 'e'.repeat(99) } }, `[Tool: web] Error: ${'e'.repeat(80)}`],
  [{ toolName: 'web', toolResult: '{broken', status: 'success' }, '[Tool: web] success'],
  [
    found({
      query: ' a\n b ',
      results: [{ id: 'm1', content: 'One', timestamp: '2026-03-14T12:00:00Z', type: 'chat' }],
    }),
    '[Tool: memory-search] success — query "a b"; returned 1; tool output, not user statements:\n  1. [m1 | 2026-03-14 | chat] "One"',
  ],
  [
    found({ results: ['One'], totalMatches: 5, totals: { archive: 2 }, archive: { searched: false } }),
    '[Tool: memory-search] success; returned 1 of 5 (archive 2); archive not searched; tool output, not user statements:\n  1. "One"\n  (+4 more not shown — call read_memory with a result id (expand: true for the surrounding exchange))',
  ],
  [
    { toolName: 'read_memory', toolResult: { id: 'm1', kind: 'summary', content: 'x'.repeat(300) } },
    `[Tool: read_memory] success — [m1 | summary]  (derived record, not a transcript); tool output, not user statements:\n  record: "${'x'.repeat(219)}…" (clipped; 300 chars in full — call read_memory with a larger window or a neighbouring id)`,
  ],
  [
    {
      toolName: 'read_memory',
      toolResult: {
        id: 'm1',
        source: { status: 'resolved' },
        exchange: [{ id: 'm0', role: 'user', text: 'Hello', timestamp: '2026-03-14', clipped: true }],
        omitted: { before: 2, after: 0 },
      },
    },
    '[Tool: read_memory] success — [m1] source resolved; tool output, not user statements:\n  1. user @ 2026-03-14 [m0]: "Hello" (clipped)\n  (2 earlier turn(s) not fetched — call read_memory with a larger window or a neighbouring id)',
  ],
])('an earlier tool call reads as one would tell it: %j', (call, text) => {
  expect(formatToolCallForHistory(call)).toBe(text);
});

test('a long result list takes at most six lines and 1600 characters', () => {
  const short = formatToolCallForHistory(found({ results: memories(10, 50), totalMatches: 10 }));
  expect(short.split('\n')).toHaveLength(8);
  expect(short).toContain('(+4 more not shown — ');
  // Providers refuse half an emoji.
  const smiling = formatToolCallForHistory(found({ results: [`${'x'.repeat(218)}😀😀`] }));
  expect(smiling).toContain(`"${'x'.repeat(218)}…"`);
  const long = formatToolCallForHistory(found({ results: memories(10, 300) }));
  const lines = long.split('\n');
  expect(lines[1]).toBe(`  1. [m0] "${'x'.repeat(219)}…"`);
  expect(lines.slice(0, -1).join('\n').length).toBeLessThanOrEqual(1600);
});

test('a run of tool calls becomes one group, whatever the route calls its fields', () => {
  const call = { type: 'toolCall', toolName: 'read_file', toolArgs: {}, toolResult: 'a' } as const;
  const items = groupToolTurns([
    { ...call, status: 'success' },
    { type: 'toolCall', name: 'move_file', arguments: { to: 'b' }, result: 'b', status: 'success' },
    { ...call, status: 'error' },
    { type: 'assistantText', content: 'Done.' },
    { ...call, toolName: 'run_command', status: 'success' },
  ]);
  expect(items).toMatchObject([
    {
      type: 'toolCallGroup',
      summary: '3 operations: 2 succeeded, 1 failed',
      groupType: 'file_operations',
      toolCalls: [{}, { toolName: 'move_file', toolArgs: { to: 'b' }, toolResult: 'b' }, {}],
    },
    { content: 'Done.' },
    { summary: '1 operation: 1 succeeded', groupType: 'system' },
  ]);
});
