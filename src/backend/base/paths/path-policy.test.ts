/*
 * Checks the path rules against a real folder tree with links, rebuilt under `root` before each
 * test so that changes to the disk do not reach the next one. Many results pass through `outcome`,
 * which turns a success into the path below `root` and a refusal into its code, so one expected
 * string can stand for either. The checks of names and data roots depend on their arguments alone.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { resolveDataRoot } from './data-root.js';
import {
  generateSafePathId,
  type PathResult,
  resolveProjectWorkspaceWithProof,
  resolveWithinRoot,
  revalidateWithinRoot,
  validateLegacyPathId,
  validatePathId,
  validatePathSegment,
} from './path-policy.js';
import { validatePathsInPatchSet } from './workspace-paths.js';

/**
 * Resolved first, because the system's temporary folder may itself lie behind a link. Proofs carry
 * resolved paths, and `outcome` cuts them by the length of `root`.
 */
const base = realpathSync(mkdtempSync(join(tmpdir(), 'path-policy-')));
const root = join(base, 'root');
afterAll(() => rmSync(base, { recursive: true }));

beforeEach(() => {
  // `force` lets the first run pass, when there is no `root` yet. Links are removed as links, so
  // `outside` survives and is made with `recursive`, which accepts an existing folder.
  rmSync(root, { recursive: true, force: true });
  mkdirSync(join(root, 'folder'), { recursive: true });
  mkdirSync(join(base, 'outside'), { recursive: true });
  writeFileSync(join(root, 'file.txt'), '');
  symlinkSync(join(base, 'outside'), join(root, 'way-out'));
  symlinkSync(join(root, 'folder'), join(root, 'way-in'));
  symlinkSync(join(base, 'nowhere'), join(root, 'dangling'));
  // A link back up makes a loop: `folder/up/file.txt` is `file.txt` in the root.
  symlinkSync(root, join(root, 'folder', 'up'));
});

/**
 * Exactly the 255 characters that a path component may have; identifiers end at 128.
 */
const LONGEST_NAME = 'n'.repeat(255);

test.each([
  // name, as a path component, as a new identifier, as a stored identifier
  ['notes', true, true, true],
  ['a..b', true, true, true],
  ['console', true, true, true],
  ['com0', true, true, true],
  ['com10', true, true, true],
  ['_old', true, false, true],
  ['-old', true, false, true],
  ['.hidden', true, false, false],
  ['Über uns', true, false, false],
  [LONGEST_NAME, true, false, false],
  ['i'.repeat(128), true, true, true],
  ['i'.repeat(129), true, false, false],
  [`${LONGEST_NAME}n`, false, false, false],
  ['', false, false, false],
  ['..', false, false, false],
  ['a/b', false, false, false],
  ['a\\b', false, false, false],
  ['a:b', false, false, false],
  ['line\nbreak', false, false, false],
  ['dot.', false, false, false],
  ['blank ', false, false, false],
  ['CON', false, false, false],
  ['con.txt', false, false, false],
  ['Com1.tar.gz', false, false, false],
  ['LPT³', false, false, false],
  [undefined, false, false, false],
])('%j may be a name: %s, a new id: %s, a stored id: %s', (name, isSegment, isId, isLegacyId) => {
  expect([validatePathSegment(name).ok, validatePathId(name).ok, validateLegacyPathId(name).ok]).toEqual([
    isSegment,
    isId,
    isLegacyId,
  ]);
});

test('a typed name leads to the file that a Mac has called so', () => {
  // The folder's name has its accent as a separate character, the typed one need not. `Öfen.txt`
  // does not exist in any form, so it keeps the form in which it was typed.
  const folder = join(root, 'Küche'.normalize('NFD'));
  mkdirSync(folder);
  expect(resolveWithinRoot(root, 'Küche/Öfen.txt')).toMatchObject({ path: join(folder, 'Öfen.txt') });
});

test('generated identifiers are new each time and always usable', () => {
  const ids = Array.from({ length: 500 }, () => generateSafePathId());
  expect(new Set(ids).size).toBe(500);
  // Keeps the offenders instead of counting them, so a failure shows which identifiers were
  // refused.
  expect(ids.filter((id) => !/^[A-Za-z0-9]{21}$/.test(id) || !validatePathId(id).ok)).toEqual([]);
  expect(generateSafePathId(8)).toHaveLength(8);
});

// The second column is a path below `root` or a refusal's code. `way-out` looks harmless as
// written and fails once its link is followed. `dangling` exists as a link, so it is the closest
// existing ancestor, but it cannot be resolved. `folder/../file.txt` would end inside, yet any
// `..` is refused before paths are joined.
test.each([
  ['folder/new/note.md', 'folder/new/note.md'],
  ['folder\\note.md', 'folder/note.md'],
  ['..data', '..data'],
  ['way-in/note.md', 'folder/note.md'],
  ['folder/up/file.txt', 'file.txt'],
  ['way-out', 'canonical_escape'],
  ['way-out/new/note.md', 'canonical_escape'],
  ['dangling', 'canonicalization_failed'],
  ['dangling/note.md', 'canonicalization_failed'],
  ['file.txt/note.md', 'ancestor_not_directory'],
  ['../outside', 'path_escape'],
  ['folder/../file.txt', 'path_escape'],
  ['folder\\..\\..\\outside', 'path_escape'],
  ['folder//note.md', 'invalid_segment'],
  ['folder/', 'invalid_segment'],
  ['./folder', 'invalid_segment'],
  ['folder/con.txt', 'invalid_segment'],
  ['/etc', 'absolute_path'],
  ['\\\\server\\share', 'absolute_path'],
  ['C:notes', 'absolute_path'],
  ['.', 'root_not_allowed'],
  ['', 'invalid_path'],
  [null, 'invalid_path'],
])('%j leads to %s', (relativePath, expected) => {
  expect(outcome(resolveWithinRoot(root, relativePath))).toBe(expected);
});

test('the root must exist, be absolute, and may itself be a link', () => {
  expect(outcome(resolveWithinRoot('root', 'file.txt'))).toBe('invalid_root');
  expect(outcome(resolveWithinRoot(join(base, 'nowhere'), 'file.txt'))).toBe('root_unavailable');
  expect(outcome(resolveWithinRoot(join(root, 'folder', 'up'), 'file.txt'))).toBe('file.txt');
  // Compared whole, as `outcome` would make an empty string of the root itself.
  expect(resolveWithinRoot(root, '.', { allowRoot: true })).toEqual({ ok: true, path: root });
});

test('a proof holds only until the disk changes, and cannot be forged', () => {
  const proof = resolveWithinRoot(root, 'folder/note.md');
  expect(outcome(revalidateWithinRoot(proof))).toBe('folder/note.md');

  const replaceFolder = (target: string) => {
    // The second time `folder` is a link, and just the link goes, not what it points to.
    rmSync(join(root, 'folder'), { recursive: true });
    symlinkSync(target, join(root, 'folder'));
  };
  mkdirSync(join(root, 'elsewhere'));
  // Still inside the root, but `folder/note.md` now resolves to `elsewhere/note.md`, which is no
  // longer the proven path.
  replaceFolder(join(root, 'elsewhere'));
  expect(outcome(revalidateWithinRoot(proof))).toBe('target_changed');
  replaceFolder(join(base, 'outside'));
  expect(outcome(revalidateWithinRoot(proof))).toBe('canonical_escape');

  // Proofs are looked up by object identity, so an object of the same shape is not enough. A
  // refusal was never entered either.
  const forged = { ok: true, path: join(base, 'outside') } as const;
  expect(outcome(revalidateWithinRoot(forged))).toBe('invalid_proof');
  expect(outcome(revalidateWithinRoot(resolveWithinRoot(root, '..')))).toBe('invalid_proof');
});

// The project asked for is `p1` throughout. An empty folder name falls back to the id, `P1` does
// not count as `p1`, and `way-in` is refused as a link although it stays inside.
test.each([
  [{ id: 'p1', folderName: 'folder' }, 'folder'],
  [{ id: 'p1', folderName: '' }, 'p1'],
  [{ id: 'p1', folderName: '../outside' }, 'invalid_id'],
  [{ id: 'p1', folderName: 'way-in' }, 'project_link_not_allowed'],
  [{ id: 'P1', folderName: 'folder' }, 'invalid_project_identity'],
  [null, 'project_not_found'],
])('the workspace of %j is %s', async (project, expected) => {
  const getProjectById = () => project;
  const workspace = resolveProjectWorkspaceWithProof({ projectId: 'p1', projectsPath: root, getProjectById });
  expect(outcome(await workspace)).toBe(expected);
});

test('a patch set names each path that would leave the workspace', () => {
  expect(validatePathsInPatchSet(['folder/a.ts', '.', 'way-out/b.ts'], root)).toEqual([
    { type: 'path_escape', file: 'way-out/b.ts', message: 'Path escapes project workspace: way-out/b.ts' },
  ]);
});

// Platform and home are passed in, so the Windows case runs on any system. In the last case the
// outer blanks are trimmed and `x/..` cancels out, while the blank within the name stays.
test.each([
  [{}, 'win32', 'D:\\Users\\ann', 'D:\\Kestrelbay'],
  [{}, 'darwin', '/Users/ann', '/Users/ann/Kestrelbay'],
  [{ KESTRELBAY_DATA_ROOT: ' /data/x/../kestrel bay/ ' }, 'linux', '/home/ann', '/data/kestrel bay'],
] as const)('with %j on %s the data root of %s is %s', (env, platform, home, expected) => {
  expect(resolveDataRoot(env, platform, home)).toBe(expected);
});

// The empty string counts as chosen, so it does not lead to the default folder.
test.each(['', 'data'])('a data root of %j stops the start', (value) => {
  expect(() => resolveDataRoot({ KESTRELBAY_DATA_ROOT: value }, 'linux', '/home/ann')).toThrow(
    'KESTRELBAY_DATA_ROOT must be an absolute path',
  );
});

/** The path inside the root, or the code of the refusal. */
function outcome(result: PathResult): string {
  // The extra 1 skips the separator after `root`. This holds only for paths inside it.
  return result.ok ? result.path.slice(root.length + 1) : result.error.code;
}
