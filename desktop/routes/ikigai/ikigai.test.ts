/*
 * Runs the ikigai routes on a full test server whose model provider is a fake, from the first
 * refusal to drawings, user edits, undo and deleted sources. The tests share one server and one
 * profile and must run in order: the first puts in the keystones and the notebook page that later
 * ones cite, and each finds the drawing its predecessors left. Only the fake provider is reset
 * between tests, which empties its list of requests.
 */
import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { IkigaiItem } from '#shared/profile/ikigai.js';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../../testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
beforeEach(provider.reset);
// Done before the server starts, so that the fake addresses are in place whenever it reads them.
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const { get, post, profileDir } = await startTestServer({ settings: { anthropicApiKey: 'a' } });
const folder = join(profileDir, 'ikigai');

const update = (op: string, fields: JsonRecord = {}) => post('/ikigai/update', { op, ...fields });
const draw = async (drawn: JsonRecord, more = '') => {
  // The JSON is wrapped in a sentence and a code fence, so each drawing made this way also checks
  // that the answer is dug out of the text around it.
  provider.reply(`Here it is:\n\`\`\`json\n${JSON.stringify(drawn)}\n\`\`\`${more}`);
  return (await post('/ikigai/generate')).body.doc;
};
const textsOf = (items: IkigaiItem[]) => items.map(({ text }) => text);

test('nothing is drawn before enough is known', async () => {
  expect((await get('/ikigai')).body).toEqual({ doc: null });
  expect(await update('set-guiding-star', { enabled: true })).toMatchObject({ status: 404 });
  expect(await post('/ikigai/generate')).toMatchObject({ status: 422, body: { isTooEarly: true } });
  expect(await post('/ikigai/generate', { provider: 'local' })).toEqual({
    status: 400,
    body: { error: 'Unknown provider: local' },
  });
  // None of the refusals above may have cost a request to the model.
  expect(provider.requests).toEqual([]);

  // A proposed keystone counts only once approved, hence two calls for each. These three and the
  // page below are the sources that the next test counts.
  for (const content of ['Loves the open sea', 'Repairs old boats', 'Teaches children to sail']) {
    const { added } = (await post('/keystone2/propose', { content })).body;
    await post('/keystone2/approve', { id: added.id });
  }
  const content = `<p>My goals: ${'a boat of my own, and time for it. '.repeat(3)}</p>`;
  await post('/notebook/pages', { profileId: 'tester', domain: 'Life', title: 'My goals', content });
});

test('every entry cites what it rests on, and nothing that was not there', async () => {
  // Three keystones, one notebook page and no timeline make K1 to K3 and N1 the only valid marks.
  // 'k1' and ' N1 ' pass despite case and spaces; K0, K4, K1000, X1 and T1 point at nothing and
  // are dropped.
  const doc = await draw({
    love: [
      { text: ` ${'x'.repeat(200)}`, evidence: ['k1', ' N1 ', 'K0', 'K4', 'X1', 'K1000', 'T1'] },
      { text: ' ' },
      ...Array.from({ length: 9 }, (_, place) => ({ text: `Entry ${place}` })),
    ],
    passion: Array.from({ length: 5 }, (_, place) => ({ text: `Entry ${place}` })),
    center: { statement: 'You bring people to the sea.', evidence: ['K3'] },
    reflection: 'Much water.',
  });
  expect(doc).toMatchObject({
    version: 1,
    model: { provider: 'anthropic' },
    center: { statement: 'You bring people to the sea.', editedByUser: false },
    guidingStar: false,
    sources: { keystones: 3, timeline: 0, notebook: 1 },
  });
  // Of eleven entries sent, the blank one is dropped and the rest is cut to seven; an intersection
  // holds four of the five sent.
  expect(doc.circles.love).toHaveLength(7);
  expect(doc.intersections.passion).toHaveLength(4);
  const [first] = doc.circles.love;
  expect(first.text).toHaveLength(160);
  expect(first.evidence).toEqual([
    { kind: 'keystone', label: expect.any(String), keystoneId: expect.any(String) },
    { kind: 'notebook', label: 'Life › My goals', pageId: expect.any(String) },
  ]);
  expect((await get('/ikigai')).body.doc).toEqual(doc);
});

test('what the user has made their own outlives a new drawing, also when they edit while it is made', async () => {
  const { doc } = (await get('/ikigai')).body;
  const [locked, edited, gone] = doc.circles.love;
  await update('toggle-lock', { key: 'love', itemId: locked.id });
  await update('edit-item', { key: 'love', itemId: edited.id, text: ' Writing ' });
  await update('remove-item', { key: 'love', itemId: gone.id });
  // The fake holds this reply back until `answer()` is called, which leaves time to edit while the
  // drawing is under way.
  const answer = provider.hold(
    `\`\`\`json\n${JSON.stringify({ love: [{ text: 'writing ' }, { text: 'New' }], center: { statement: 'New star' } })}\n\`\`\``,
  );
  const drawing = post('/ikigai/generate');
  // Once the request has arrived, the prompt is fixed, so the edits below can't have been told to
  // the model.
  await expect.poll(() => provider.requests.length).toBe(1);
  // The prompt is itself a string inside JSON, so its quotation marks appear escaped.
  expect(JSON.stringify(provider.requests[0]?.body)).toContain('\\"Writing\\"');
  await update('add-item', { key: 'paid', text: 'Boat repairs' });
  await update('set-center', { statement: 'I sail.' });
  await update('set-guiding-star', { enabled: true });

  answer();
  const renewed = (await drawing).body.doc;
  // The user's statement stays although it was written after the model was asked, and the model's
  // own becomes a suggestion beside it.
  expect(renewed).toMatchObject({
    version: 2,
    guidingStar: true,
    center: { statement: 'I sail.', editedByUser: true, suggestion: 'New star' },
  });
  // The locked and the edited entry stay, the removed one stays away, and 'writing ' is dropped
  // because it equals 'Writing' but for case and spaces. The other old entries give way to 'New'.
  expect(textsOf(renewed.circles.love)).toEqual([locked.text, 'Writing', 'New']);
  expect(textsOf(renewed.circles.paid)).toEqual(['Boat repairs']);
  // The kept version already holds 'I sail.', so it was taken when the new drawing replaced the
  // document, not when the drawing began.
  const [version] = await readdir(join(folder, 'versions'));
  expect(JSON.parse(await readFile(join(folder, 'versions', version!), 'utf8')).center.statement).toBe(
    'I sail.',
  );
});

test('a removed entry and a replaced drawing come back as they were', async () => {
  const { doc } = (await get('/ikigai')).body;
  const [first, second] = doc.circles.love;
  await update('remove-item', { key: 'love', itemId: second.id });
  const restored = (await update('restore-item', { key: 'love', item: second, place: 1 })).body.doc;
  expect(restored.circles.love.slice(0, 2)).toEqual([first, second]);

  await draw({ world: [{ text: 'Harbours' }] });
  // Undo changes places with the earlier drawing rather than discarding the current one, so a
  // second undo brings 'Harbours' back. Only `updatedAt` may differ.
  expect((await update('undo-drawing')).body.doc).toEqual({ ...restored, updatedAt: expect.any(String) });
  expect((await update('undo-drawing')).body.doc.circles.world[0].text).toBe('Harbours');
  // A third undo leaves the restored drawing in place for the tests that follow.
  await update('undo-drawing');
});

test('a failed drawing changes nothing and says why', async () => {
  const before = (await get('/ikigai')).body;
  // The reply breaks off in the middle of the JSON, which must not be stored as a half-filled
  // drawing.
  provider.reply('```json\n{"love": [{"text": "Brok');
  expect((await post('/ikigai/generate')).status).toBe(422);
  provider.fail(401);
  expect(await post('/ikigai/generate')).toMatchObject({
    status: 502,
    body: { error: expect.stringContaining('API') },
  });
  const missingKey = await post('/ikigai/generate', { provider: 'xai' });
  expect(missingKey.body.error).toContain('xAI API key required');
  expect((await get('/ikigai')).body).toEqual(before);
});

test.each([
  [{ op: 'set-center', statement: ' ' }, 400, 'Center statement cannot be empty'],
  [{ op: 'add-item', key: 'center', text: 'a' }, 400, 'Unknown key: center'],
  [{ op: 'add-item', key: 'love', text: ' ' }, 400, 'Item text cannot be empty'],
  [{ op: 'remove-item', key: 'love', itemId: 'none' }, 404, 'Item not found'],
])('%j is refused', async (edit, status, error) => {
  // A drawing exists by now, so the 404 in the table is about the entry and not about a missing
  // ikigai.
  expect(await post('/ikigai/update', edit)).toEqual({ status, body: { error } });
});

test('a damaged ikigai counts as none, and its text is kept', async () => {
  await writeFile(join(folder, 'ikigai.json'), '{"schema": "iki');
  expect((await get('/ikigai')).body).toEqual({ doc: null });
  // The count starts again at 1, since the damaged document is not taken as a predecessor.
  expect(await draw({ love: [{ text: 'The sea' }] })).toMatchObject({ version: 1 });
  // The name under which the damaged text is kept is left open, so every file here is read.
  // 'versions' is a folder and can't be read as a file.
  const texts = await Promise.all(
    (await readdir(folder))
      .filter((name) => name !== 'versions')
      .map((name) => readFile(join(folder, name), 'utf8')),
  );
  expect(texts).toContain('{"schema": "iki');
});

test('what the application asked a model is not remembered as said by the user', async () => {
  expect((await get('/memory-info')).body.typeCounts).not.toHaveProperty('conversation');
});

test('a receipt says what its keystone says now, and goes with it, also in earlier drawings', async () => {
  const { approved } = (await get('/keystone2/list')).body;
  const [corrected, deleted] = approved;
  // The second drawing pushes the first into the versions, so that both a current and an earlier
  // document cite the two keystones.
  await draw({ love: [{ text: 'The sea', evidence: ['K1', 'K2', 'N1'] }] });
  await draw({
    love: [{ text: 'The sea', evidence: ['K1', 'K2'] }],
    center: { statement: 'Sail', evidence: ['K2'] },
  });
  await post('/keystone2/edit', { id: corrected.id, content: 'Loves the land' });
  await post('/keystone2/deleteApproved', { id: deleted.id });
  const { love } = (await get('/ikigai')).body.doc.circles;
  const entry = love.find(({ text }: IkigaiItem) => text === 'The sea');
  // K1 now shows its corrected words, and the receipt for K2 is gone while the entry itself stays.
  expect(entry.evidence).toEqual([{ kind: 'keystone', label: 'Loves the land', keystoneId: corrected.id }]);
  const names = await readdir(folder, { recursive: true });
  const files = names
    .filter((name) => name.endsWith('.json'))
    .map((name) => readFile(join(folder, name), 'utf8'));
  const texts = (await Promise.all(files)).join();
  expect(texts).toContain('Loves the land');
  // The old words must have left the JSON files on disk, those in the versions included, not just
  // the answer.
  for (const { content } of [corrected, deleted]) expect(texts).not.toContain(content);
});

test('a note that was deleted while the drawing was made stands in none of its receipts', async () => {
  // Three asides become the timeline notes T1 to T3; one of them is deleted after the model has
  // been told of it.
  for (const sea of ['calm', 'wild', 'wide'])
    await post('/side-quest-asides', { aside: `They long for a ${sea} sea.`, genus: 'anthropic' });
  const answer = provider.hold('{"love": [{"text": "The water", "evidence": ["T1", "T2", "T3"]}]}');
  const drawing = post('/ikigai/generate');
  await expect.poll(() => provider.requests.length).toBe(1);
  const [{ id }] = (await get('/memory-search?q=calm')).body;
  await post('/archived-memories/delete', { ids: [id], isForgetting: true });
  answer();
  const { love } = (await drawing).body.doc.circles;
  const { evidence } = love.find(({ text }: IkigaiItem) => text === 'The water');
  // Sorted, because the order of the receipts is not what is tested here.
  expect(evidence.map(({ label }: { label: string }) => label).sort()).toEqual([
    'They long for a wide sea.',
    'They long for a wild sea.',
  ]);
});
