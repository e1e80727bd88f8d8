/*
 * Runs the clean-up on a hand-made profile in a temporary folder, first without the marker file,
 * then again once `noteEmptied` has written it.
 */
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { forgetTypedTexts, noteEmptied } from './forgetful-browser.js';

const profileDir = await mkdtemp(join(tmpdir(), 'forgetful-'));
afterAll(() => rm(profileDir, { recursive: true }));

test('what earlier versions had the browser keep is emptied once, and its other preferences stay', async () => {
  const folder = join(profileDir, 'Default');
  await mkdir(folder);
  await writeFile(join(folder, 'Preferences'), '{"autofill":{"last_version_deduped":156},"intl":{"a":1}}');
  await writeFile(join(folder, 'Web Data'), 'Ostby clinic');
  // Stored preferences without a marker count as a used profile, hence true and the removal of
  // `Web Data`.
  expect(await forgetTypedTexts(profileDir)).toBe(true);
  expect(await readdir(folder)).toEqual(['Preferences']);
  expect(JSON.parse(await readFile(join(folder, 'Preferences'), 'utf8'))).toMatchObject({
    autofill: { last_version_deduped: 156, profile_enabled: false },
    intl: { a: 1 },
  });
  await noteEmptied(profileDir);
  // Only the marker makes this false; `forgetTypedTexts` writes it itself only when it finds no
  // preferences.
  expect(await forgetTypedTexts(profileDir)).toBe(false);
});
