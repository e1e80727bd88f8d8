/*
 * Checks that an edited note replaces the text of its page, even when the remembered record does
 * not say which phone sent it. The test creates a page, writes the matching record by hand, and
 * then applies the edit through the real notebook and record store.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { createTestNotebook } from '../../../knowledge/notebook/test-notebook.js';
import { openAppliedRecords } from '../applied-records.js';
import { hashNote } from '../note-versions.js';
import { createPageAppliers } from './apply-pages.js';

test('a note that came with an earlier version stays one page when it is edited on its phone', async () => {
  const notebook = createTestNotebook();
  const notebookManager = notebook.open();
  const origin = { source: 'mobile-sync:pocket', mobileNoteId: 'diary' };
  const [title, body] = ['Diary', 'One'];
  const page = await notebookManager.createPage('anna', 'Mobile', null, title, body, undefined, origin);
  const profileRoot = dirname(notebook.folder);
  // It has no deviceId, epoch or cursor. The hash is that of the text on the page, which lets the
  // applier see that nobody has changed the page since.
  const line = {
    domain: 'notebook',
    id: 'diary',
    pageId: page.id,
    textHash: await hashNote({ title, body }),
  };
  mkdirSync(join(profileRoot, 'sync'));
  writeFileSync(join(profileRoot, 'sync', 'applied-records.jsonl'), `${JSON.stringify(line)}\n`);

  const { applyNotebook } = createPageAppliers({
    activeProfileId: 'anna',
    notebookManager,
    notificationStore: { addNotification: () => expect.unreachable() },
  });
  // A second page would call addNotification after all records are applied, outside the handling
  // that turns errors into conflicts, so the test would fail there.
  const written = await applyNotebook({
    records: [{ id: 'diary', title, body: 'One, two' }],
    device: { deviceId: 'pocket', name: 'Pocket' } as never,
    applied: await openAppliedRecords(profileRoot)(),
    conflicts: [],
    sender: { deviceId: 'pocket', epoch: 1, cursor: 1, ackedSeq: 0, nextSnapshot: 1 },
  });
  expect(written).toEqual({ written: 1, failures: 0 });
  const pages = await notebookManager.listPages('anna');
  expect(pages.map(({ id }) => id)).toEqual([page.id]);
  expect(await notebookManager.getPage('anna', page.id)).toMatchObject({ content: 'One, two' });
});
