/*
 * Tries out on a real temporary folder how paths are refused and how a proof is checked again. The
 * tests share one root and leave their folders and links in it until the end, so each needs names
 * of its own.
 */
import { mkdir, mkdtemp, rename, rm, symlink } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { resolveCanonicalPath, revalidateCanonicalPath } from './graph-path.js';

const root = await mkdtemp(join(tmpdir(), 'graphs-'));
afterAll(() => rm(root, { recursive: true }));

// 'a/' keeps its slash when normalized and so ends in an empty segment, while 'a/..' folds to '.'
// and leaves no segments.
test.each([
  ['', 'invalid_path'],
  ['/etc/x', 'invalid_path'],
  ['\\\\server\\x', 'invalid_path'],
  ['C:x', 'invalid_path'],
  ['../x', 'path_escape'],
  ['a/../../x', 'path_escape'],
  ['a/', 'path_escape'],
  ['a/..', 'root_not_allowed'],
])('refuses %j with %s', (path, code) => {
  expect(resolveCanonicalPath(root, path)).toMatchObject({ ok: false, error: { code } });
});

test('tells a store that is gone from a link that leads nowhere', async () => {
  await symlink(join(root, 'nowhere'), join(root, 'Dangling'));
  expect(resolveCanonicalPath(root, 'Dangling/x.json')).toMatchObject({
    error: { code: 'canonicalization_failed', message: 'The target ancestor cannot be resolved' },
  });
  expect(resolveCanonicalPath(join(root, 'gone'), 'x.json')).toMatchObject({
    error: { code: 'root_unavailable', message: 'The containment root cannot be resolved' },
  });
});

test('a path is proven again before it is used', async () => {
  await mkdir(join(root, 'a'));
  const proof = resolveCanonicalPath(root, 'b/../a/x.json');
  expect(revalidateCanonicalPath(proof)).toEqual(proof);
  // A copy has the same fields, but proofs are looked up by object identity.
  expect(revalidateCanonicalPath({ ...proof })).toMatchObject({ error: { code: 'invalid_proof' } });
  await rename(join(root, 'a'), join(root, 'moved'));
  // The link's target still lies inside the root, so it is refused for being a link.
  await symlink(join(root, 'moved'), join(root, 'a'));
  expect(revalidateCanonicalPath(proof)).toMatchObject({ error: { code: 'filesystem_link_not_allowed' } });
});
