/*
 * Plays a crash in the middle of a composition and checks what the next start makes of it. The
 * first keeper streams a few words and never ends, then the user writes in the same new piece. A
 * second set of errands over the same profile folder ends what was left, and the half text has to
 * land in a copy beside the user's draft.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { defaultPiece } from '#shared/writing/writing-piece.js';
import { createErrands } from '../../../utils/jobs/errands/errands.js';
import { runStartedBy } from '../../../utils/models/usage-log/started-by-hand.js';
import { createWindowTopics } from '../../../utils/system/window-topics/window-topics.js';
import { openWriting, type WritingContext } from '../writing-context.js';
import { createDraftKeeper } from './draft-keeper.js';

const profileDir = await mkdtemp(join(tmpdir(), 'drafts-'));
afterAll(() => rm(profileDir, { recursive: true }));

/**
 * A second call knows only what the first has left on disk, as after a restart.
 */
function start() {
  const options = { getProfileDir: () => profileDir, reloadAnswers() {} };
  const errands = createErrands({ ...options, windowTopics: createWindowTopics() });
  // Nothing else is read of it.
  const context = { ...options, errands, debugLog() {} } as unknown as WritingContext;
  return { errands, files: openWriting(context), keepDraft: createDraftKeeper(context) };
}

test('a composition that a crash ends is told where its beginning lies, which is not among the user’s own words', async () => {
  const { errands, files, keepDraft } = start();
  const newPiece = await files.writePiece({ ...defaultPiece(), id: 'piece_1', title: 'Woven' });
  const place = { id: newPiece.id, titleThen: newPiece.title, newPiece };
  runStartedBy('user', () => {
    void errands.run('content/compose', (run) =>
      keepDraft(place, { ...run, tellWords() {} }, (onText) => {
        onText!('Two lakes', true);
        // A promise that never settles keeps the whole draft from being stored, so only the note
        // of the errand remains.
        return new Promise(() => {});
      }),
    );
  });
  const folder = join(profileDir, 'unfinished', 'errands');
  // Without this wait the second start could come before the words are on disk.
  await vi.waitFor(async () => {
    const [note] = await readdir(folder);
    expect(await readFile(join(folder, note!), 'utf8')).toContain('Two lakes');
  });
  // `isTakenOver` compares `updatedAt`, so this edit is what sends the half draft to a copy.
  await files.updatePiece(newPiece.id, (piece) => {
    piece.draft = 'My own words';
  });

  const next = start();
  await next.errands.endUnfinished();
  const ids = await readdir(join(profileDir, 'content-writing', 'pieces'));
  const copy = ids.map((name) => name.replace('.json', '')).find((id) => id !== newPiece.id);
  // The errand goes by the id of the place that `store` returned, here the copy.
  expect(next.errands.read(`content/draft/${copy}`)).toMatchObject({
    result: { piece: { id: copy, draft: 'Two lakes' }, problem: expect.stringContaining('is kept') },
  });
  expect(await next.files.readPiece(newPiece.id)).toMatchObject({ draft: 'My own words' });
});
