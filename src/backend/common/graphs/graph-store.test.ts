/*
 * Checks on real folders which files the graph store touches when it saves, loads, lists, deletes
 * and restores, and what it refuses. Each test opens its own store, often filled from a map of
 * relative paths to texts, acts through `memory`, and compares the results with what lies on disk.
 */
import { rm, symlink } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { beginWork } from '../records/late-writers.js';
import { createTestStore } from '../test-store.js';

const { open } = createTestStore();

test.each([
  ['graph_1', false, 'flow/graphs/graph_1.json'],
  ['abc', false, 'Kestrelbay/source/abc.json'],
  ['abc', true, 'Kestrelbay/imported/abc.json'],
])('a new graph %s (imported: %s) goes to %s', async (graphId, isImported, path) => {
  const { memory, list, read } = await open();
  await memory.saveGraphDefinition(graphId, { nodes: [1] }, isImported);
  // The exact match also shows that the temporary file was renamed, not left beside the graph.
  expect(await list()).toEqual([path]);
  expect(await read(path)).toBe('{\n  "nodes": [\n    1\n  ]\n}');
  expect(await memory.loadGraphDefinition(graphId)).toEqual({ nodes: [1] });
});

test('a graph is saved where it is, and found in the order of the folders', async () => {
  const { memory, list } = await open({
    'Claude/converted/a.json': '1',
    'Lumora/source/b.json': '"old"',
    'Kestrelbay/source/b.json': '"new"',
    'flow/graphs/my graph.json': '',
    'flow/graphs/x.json.tmp-1-abc': '',
  });
  // The flag places new graphs only, so `a` stays in `Claude/converted` and the count stays at 5.
  await memory.saveGraphDefinition('a', 2, true);
  expect(await list()).toHaveLength(5);
  expect(await memory.loadGraphDefinition('a')).toBe(2);
  // `Kestrelbay` comes before `Lumora` in `GRAPH_FOLDERS`, so its copy wins.
  expect(await memory.loadGraphDefinition('b')).toBe('new');
  // `b` has two files but is listed once. An id with a space and a name that does not end in
  // `.json` are passed over.
  expect(await memory.listGraphDefinitions()).toEqual(['a', 'b']);
});

test('a deleted graph is gone with every copy, and can be restored once', async () => {
  const { memory, list, basePath } = await open({
    'Lumora/source/a.json': '"old"',
    'Kestrelbay/source/a.json': '"new"',
  });
  const stage = await memory.stageGraphDefinitionDeletion('a');
  expect(stage).toEqual({ graphId: 'a', staged: true });
  expect(await memory.loadGraphDefinition('a')).toBeNull();
  const recovery = expect.stringMatching(/^\.graph-recovery\/a-deleted-\d+-[0-9a-f]{8}\.json$/);
  expect(await list()).toEqual([recovery, recovery]);

  await expect(memory.saveGraphDefinition('a', 'late')).rejects.toThrow('deleted meanwhile');
  // Work begun after the deletion may save again. The new graph lands in `Kestrelbay/source`,
  // where a deleted copy came from, and so blocks the restore.
  await beginWork(() => memory.saveGraphDefinition('a', 'another'));
  await expect(memory.restoreStagedGraphDefinition(stage!)).rejects.toThrow('graph_restore_conflict: ');
  expect(await memory.loadGraphDefinition('a')).toBe('another');

  // The conflict was found before any file moved, so the same stage still works; the restore has
  // to create this folder again.
  await rm(join(basePath, 'Kestrelbay'), { recursive: true });
  await memory.restoreStagedGraphDefinition(stage!);
  expect(await list()).toEqual(['Kestrelbay/source/a.json', 'Lumora/source/a.json']);
  // Stages are looked up by object identity: the used one has been taken out, and a lookalike with
  // equal fields was never in.
  for (const forged of [stage!, { graphId: 'a', staged: true } as const]) {
    await expect(memory.restoreStagedGraphDefinition(forged)).rejects.toThrow(
      'invalid_graph_recovery_proof: ',
    );
  }
});

test('a stray file in the place of a folder hides no graph', async () => {
  const { memory } = await open({ Claude: '', 'Grok/imported': '', 'Kestrelbay/source/a.json': '1' });
  expect(await memory.loadGraphDefinition('a')).toBe(1);
  expect(await memory.listGraphDefinitions()).toEqual(['a']);
});

test('a graph that is deleted during a save does not come back', async () => {
  const { memory } = await open({ 'Kestrelbay/source/a.json': '1' });
  // Not awaited: the save takes its place in the queue before the call returns, so the deletion
  // waits for it and moves away what it wrote.
  const saving = memory.saveGraphDefinition('a', 2);
  await memory.deleteGraphDefinition('a');
  await saving;
  expect(await memory.listGraphDefinitions()).toEqual([]);
});

test('deleting a graph that does not exist changes nothing', async () => {
  const { memory, list } = await open();
  await memory.deleteGraphDefinition('a');
  expect(await memory.listGraphDefinitions()).toEqual([]);
  expect(await list()).toEqual([]);
});

test.each(['', '../a', 'a/b', '.a', 'a.', 'nul', 'a'.repeat(129)])('refuses the id %j', async (graphId) => {
  const { memory } = await open();
  await expect(memory.saveGraphDefinition(graphId, {})).rejects.toThrow('Invalid graph ID');
  await expect(memory.loadGraphDefinition(graphId)).rejects.toThrow('Invalid graph ID');
});

test('never reads, writes or deletes behind a link', async () => {
  const { memory, basePath } = await open({ 'Kestrelbay/other/a.json': '1' });
  const outside = await open({ 'a.json': '1' });
  for (const [target, code] of [
    [join(basePath, 'Kestrelbay', 'other'), 'filesystem_link_not_allowed'],
    [outside.basePath, 'canonical_escape'],
    [join(basePath, 'missing'), 'canonicalization_failed'],
  ] as const) {
    // The link replaces a folder that every operation searches. Its three targets lie inside the
    // store, outside it and nowhere; each has its own error code, and none is treated as a missing
    // graph.
    await symlink(target, join(basePath, 'Kestrelbay', 'source'));
    await expect(memory.loadGraphDefinition('a')).rejects.toThrow(code);
    await expect(memory.saveGraphDefinition('a', 2)).rejects.toThrow(code);
    await expect(memory.deleteGraphDefinition('a')).rejects.toThrow(code);
    await expect(memory.listGraphDefinitions()).rejects.toThrow(code);
    await rm(join(basePath, 'Kestrelbay', 'source'));
  }
  expect(await outside.read('a.json')).toBe('1');
});

test('a graph that cannot be written leaves the old one and no leftovers', async () => {
  const { memory, list } = await open({ 'Kestrelbay/source/a.json': '1' });
  // `JSON.stringify` throws on a BigInt before a temporary file is created.
  await expect(memory.saveGraphDefinition('a', { big: 1n })).rejects.toThrow('BigInt');
  expect(await memory.loadGraphDefinition('a')).toBe(1);
  expect(await list()).toHaveLength(1);
});
