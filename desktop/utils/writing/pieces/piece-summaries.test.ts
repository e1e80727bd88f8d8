/*
 * Writes one piece to a temporary folder and checks which text its summary begins with: what
 * follows the heading, else what precedes it, else the notes of the brief.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { createPieceSummaries } from './piece-summaries.js';

test.each([
  ['# Offer\n\nDear Ida', '', 'Dear Ida'],
  ['Dear Ida\n\n# Offer', '', 'Dear Ida'],
  ['# Offer', 'A new roof', 'A new roof'],
])('of %j, the list shows what was written', async (draft, angleNotes, beginning) => {
  const dir = await mkdtemp(join(tmpdir(), 'pieces-'));
  onTestFinished(() => rm(dir, { recursive: true }));
  // Must equal the file's name, or the piece counts as a copy and is not listed.
  const id = 'piece_2027-01-03T10-00-00_abcd';
  await writeFile(join(dir, `${id}.json`), JSON.stringify({ id, draft, brief: { angleNotes } }));
  expect(await createPieceSummaries().listPieces(dir)).toMatchObject([{ beginning }]);
});
