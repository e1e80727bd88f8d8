/*
 * Plays a user who gives prepared answers in turn, and checks that the question comes back until
 * an answer fits the kind of dialog.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { askForPath } from './page-dialogs.js';

const folder = await mkdtemp(join(tmpdir(), 'dialogs-'));
afterAll(() => rm(folder, { recursive: true }));
/**
 * One existing file serves all cases: it is refused for saving and as a folder, but accepted as a
 * file.
 */
const file = join(folder, 'kept.txt');
await writeFile(file, 'kept');

test.each([
  { kind: 'save', answers: [file, join(folder, 'missing', 'new.txt'), join(folder, 'new.txt')] },
  { kind: 'folder', answers: ['relative', file, folder] },
  { kind: 'file', answers: [folder, join(folder, 'missing.txt'), file] },
  { kind: 'file', answers: [`"${file}"`] },
] as const)('asks for a $kind until the path can be used', async ({ kind, answers }) => {
  const remaining: string[] = [...answers];
  const channel = { ask: async () => remaining.shift() ?? null };
  const dialog = { kind, title: 'Choose', defaultName: 'new.txt', filters: [] };
  // The last answer is the usable one; quotation marks typed around it must not be part of the
  // result.
  expect(await askForPath(channel, dialog)).toBe(answers.at(-1)!.replaceAll('"', ''));
  expect(remaining).toEqual([]);
  // Nothing left to say: the user cancels.
  expect(await askForPath(channel, dialog)).toBeNull();
});
