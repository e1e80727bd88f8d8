/*
 * Tests the piece routes through requests to a running writing server. State that no request could
 * produce, such as damaged files or those of earlier versions, is written straight into the store.
 * The server is started once for all tests here and keeps their pieces, so tests of the list look
 * for their own piece by id, title or date and do not count the whole list.
 */
import { expect, test } from 'vitest';
import { hashText } from '#shared/texts/hash-text.js';
import { startWriting } from '../writing-test-server.js';

const writing = await startWriting();
const { createPiece, patch, get, post } = writing;

// Each row pairs a save with the part of the piece that must result. Wrong values keep what is
// stored, so an unknown type stays blog, while empty values clear the field. The row with
// createdAt and refinerHistory shows that keys without a setter are ignored. Of the four
// quotations, the blank one and the bare string are dropped, and the array must then have exactly
// two entries.
test.each([
  [
    { writingType: 'fiction', title: ' T ' },
    { writingType: 'blog', title: ' T ' },
  ],
  [{ brief: { targetLength: 800 } }, { brief: { angleNotes: '', targetLength: 800, audience: '' } }],
  [{ brief: { targetLength: 0 } }, { brief: { targetLength: 1200 } }],
  [{ releaseDate: '2026-02-31' }, { releaseDate: '2026-01-01' }],
  [{ releaseDate: ' 2026-06-01 ' }, { releaseDate: '2026-06-01' }],
  [{ releaseDate: '' }, { releaseDate: '' }],
  [{ embargoUntil: '2026-06-01' }, { embargoUntil: '' }],
  [{ embargoUntil: '2026-06-01T09:30' }, { embargoUntil: '2026-06-01T09:30' }],
  [{ relatedKeywords: [' a ', '', 3] }, { relatedKeywords: ['a', '3'] }],
  [
    { draft: null, toneProfileId: '', quotesProtected: 0 },
    { draft: '', toneProfileId: null, quotesProtected: false },
  ],
  [
    { createdAt: 'x', refinerHistory: [1], finalizeOutput: {} },
    { refinerHistory: [], finalizeOutput: null },
  ],
  [
    {
      quotationsList: [
        { text: ' Yes. ' },
        { text: ' ' },
        'No',
        { id: 'q', text: 'Hm', questionContext: 'Why?' },
      ],
    },
    {
      quotationsList: [
        { id: expect.stringMatching(/^q_\d+_\w{4}$/), text: 'Yes.' },
        { id: 'q', questionContext: 'Why?' },
      ],
    },
  ],
])('a save of %j', async (changes, expected) => {
  // The release date gives the row with the impossible day a stored value to fall back on.
  const piece = await createPiece({ releaseDate: '2026-01-01' });
  const { status, body } = await patch(`/content/pieces/${piece.id}`, changes);
  expect(status).toBe(200);
  expect(body.piece).toMatchObject({ ...expected, id: piece.id, createdAt: piece.createdAt });
});

test.each(['draft', 'title', 'quotations', 'pressProfileId'])(
  'no object takes the place of the %s',
  async (name) => {
    const piece = await createPiece({ [name]: 'High water' });
    const path = `/content/pieces/${piece.id}`;
    // Turned into text, the object would be stored as "[object Object]", so the save has to be
    // refused as a whole.
    expect(await patch(path, { [name]: { text: 'Low water' } })).toMatchObject({ status: 400 });
    expect((await get(path)).body.piece[name]).toBe('High water');
  },
);

test('a piece is called as its heading says, until the user gives it another title', async () => {
  const { piece } = (await post('/content/pieces', { draft: '# High water\n\nText' })).body;
  expect(piece.title).toBe('High water');
  const change = async (changes: object) =>
    (await patch(`/content/pieces/${piece.id}`, changes)).body.piece.title;
  // The title still equals the old heading, so it follows the new one. After the user's own title
  // in the next step, a changed draft no longer touches it.
  expect(await change({ draft: '# Low water\n\nText' })).toBe('Low water');
  expect(await change({ title: 'Tides' })).toBe('Tides');
  expect(await change({ draft: '# Low water\n\nMore text' })).toBe('Tides');
  // This file has no title at all, so the list has to take one from the heading of the draft.
  await writing.writeWritingFile('pieces/piece_untitled.json', {
    createdAt: '2026-01-01',
    draft: '# Old one',
  });
  const { pieces } = (await get('/content/pieces')).body;
  expect(pieces.map(({ title }: { title: string }) => title)).toContain('Old one');
});

test('the copies that sync services make of a piece are no pieces', async () => {
  const piece = await createPiece({ title: 'Tides' });
  for (const copy of [`${piece.id} (conflicted copy)`, `${piece.id}-LAPTOP`]) {
    // The copies hold the same id inside as the original and differ in file name alone. The filter
    // below goes by the start of the id, so it would catch a copy listed under either.
    await writing.writeWritingFile(`pieces/${copy}.json`, piece);
  }
  const { pieces } = (await get('/content/pieces')).body;
  expect(pieces.filter(({ id }: { id: string }) => id.startsWith(piece.id))).toHaveLength(1);
});

test('a piece is ready to be published once its finalised text was taken over', async () => {
  const finalizeOutput = {
    inputDraft: 'Ships leave at dawn.',
    finalDraft: 'In short:\n\n- Ships leave at dawn.\n\n## Questions\n\n**When do they leave?**\n\nAt dawn.',
  };
  // Writes the whole file again under the same name, so the second listing also has to notice that
  // the file has changed.
  const store = (draft: string) =>
    writing.writeWritingFile('pieces/piece_final.json', {
      title: 'Final',
      createdAt: '2026-01-02',
      draft,
      finalizeOutput,
    });
  const isFinal = async () =>
    (await get('/content/pieces')).body.pieces.find(({ title }: { title: string }) => title === 'Final')
      .isFinal;
  await store(finalizeOutput.inputDraft);
  // The draft is still the text that went into finalising, so having a result is not enough.
  expect(await isFinal()).toBe(false);
  // The editor writes it in its own signs.
  await store(finalizeOutput.finalDraft.replace('- Ships', '* Ships').replace('At dawn.', 'At sunrise.'));
  // The list sign differs, and so does one word: the replacement hits the capitalised "At dawn."
  // of the last answer and not "leave at dawn." before it. The comparison must therefore bear
  // small edits.
  expect(await isFinal()).toBe(true);
});

test('sources that arrive while others are added or removed are all kept', async () => {
  const { id } = await createPiece();
  const source = (id: string) => ({ id, type: 'text', label: id, content: '' });
  // The three saves run at the same time. If two of them started from the same stored piece, the
  // later write would lose the other's source.
  await Promise.all(
    ['a', 'b', 'c'].map((name) => patch(`/content/pieces/${id}`, { addSources: [source(name)] })),
  );
  // One save sends a again, adds d and removes b, which turns a, b, c into a, c, d with a still
  // there once.
  const changes = { addSources: [source('a'), source('d')], removeSourceIds: ['b'] };
  const { body } = await patch(`/content/pieces/${id}`, changes);
  // Sorted, because the order in which the three saves finish is not fixed.
  expect(body.piece.sources.map((each: { id: string }) => each.id).sort()).toEqual(['a', 'c', 'd']);
});

test('another site has other pages', async () => {
  const piece = await createPiece({ sitemapUrl: 'https://a.org/map.xml' });
  const pages = { sitemapPages: [{ url: 'https://a.org/', title: 'A' }], sitemapLastFetchedAt: 'now' };
  // The pages are written into the file because a save has no setter for them.
  await writing.writeWritingFile(`pieces/${piece.id}.json`, { ...piece, ...pages });
  const save = async (sitemapUrl: string) =>
    (await patch(`/content/pieces/${piece.id}`, { sitemapUrl })).body.piece;
  // Trimmed, the address equals the stored one, so the pages stay. The next line sends another
  // address and empties them.
  expect(await save(' https://a.org/map.xml ')).toMatchObject(pages);
  expect(await save('https://b.org/map.xml')).toMatchObject({ sitemapPages: [], sitemapLastFetchedAt: null });
});

test('no save takes away what another window wrote', async () => {
  const { id } = await createPiece({ draft: 'One' });
  // Calls without a draftBase stand for saves that do not say what they grew from.
  const save = async (draft: string, draftBase?: string) =>
    (await patch(`/content/pieces/${id}`, { draft, draftBase })).body.piece;
  expect((await save('One, two', 'One')).refinerHistory).toEqual([]);
  // The base may be the hash of the stored draft in place of its text. In both forms it matches,
  // so nothing goes into the history.
  expect((await save('One, two, three', await hashText('One, two'))).refinerHistory).toEqual([]);
  // The base is out of date, as the stored draft is "One, two, three" by now. The title travels
  // along to show that a refused save stores none of its fields.
  const changes = { title: 'Elsewhere', draft: 'One from elsewhere', draftBase: 'One' };
  expect(await patch(`/content/pieces/${id}`, changes)).toMatchObject({ status: 409 });
  expect((await get(`/content/pieces/${id}`)).body.piece).toMatchObject({
    title: '',
    draft: 'One, two, three',
  });
  // What did not grow from the draft replaces it, as when somebody goes back.
  expect(await save('One from elsewhere')).toMatchObject({
    draft: 'One from elsewhere',
    refinerHistory: [{ inputDraft: 'One, two, three', isCheckpoint: true }],
  });
  // Whoever clears the editor by accident can go back as well.
  expect((await save('<p></p>', 'One from elsewhere')).refinerHistory).toHaveLength(2);
});

test('a paragraph that was cut by hand is found in the history by its words', async () => {
  const cut = 'The crane of 1911 was sold for scrap, and nobody in the port could say who had signed for it.';
  const rest =
    'Ships wait for nobody, least of all for those who write about them every day of the year, as I do.';
  const { id } = await createPiece({ draft: `${rest}\n\n${cut}` });
  // Gives back the history, since these checks are about what a cut leaves there.
  const save = async (draft: string, draftBase: string) =>
    (await patch(`/content/pieces/${id}`, { draft, draftBase })).body.piece.refinerHistory;
  // The entry keeps the whole draft from before the cut, and its label begins with the words of
  // the lost paragraph.
  expect(await save(rest, `${rest}\n\n${cut}`)).toMatchObject([
    {
      inputDraft: `${rest}\n\n${cut}`,
      checkpointLabel: expect.stringContaining('Cut: “The crane of 1911 was sold'),
    },
  ]);
  // Undone, and cut once more.
  expect(await save(`${rest}\n\n${cut}`, rest)).toHaveLength(1);
  // The draft before this second cut is the one already kept, so no further entry is added.
  expect(await save(rest, `${rest}\n\n${cut}`)).toHaveLength(1);
});

test('what the user has saved stays until they delete it, however much is cut', async () => {
  const text =
    'Ships wait for nobody, least of all for those who write about them every day of the year, as I do.';
  const { id } = await createPiece({ draft: text });
  const path = `/content/pieces/${id}`;
  await post(`${path}/checkpoint`, { label: 'As sent to Anna' });
  // Each round adds a passage and cuts it again, which makes 22 cuts, more than the history has
  // room for.
  for (let chapter = 1; chapter <= 22; chapter++) {
    // Ten words that no other round uses, from word1x0 to word1x9 in the first, so that no cut
    // text is found in another entry.
    const passage = Array.from({ length: 10 }, (_, word) => `word${chapter}x${word}`).join(' ');
    await patch(path, { draft: `${text} ${passage}`, draftBase: text });
    await patch(path, { draft: text, draftBase: `${text} ${passage}` });
  }
  const { refinerHistory } = (await get(path)).body.piece;
  // Twenty entries that came by themselves and the one that the user saved, which does not count
  // towards the twenty.
  expect(refinerHistory).toHaveLength(21);
  // The history runs from newest to oldest, so the version saved before the loop stands last.
  const saved = refinerHistory.at(-1);
  expect(saved).toMatchObject({ checkpointLabel: 'As sent to Anna', inputDraft: text });

  const versionPath = `/content/versions/${id}/${saved.id}`;
  const { version } = (await get(versionPath)).body;
  expect((await writing.delete(versionPath)).status).toBe(200);
  expect((await get(versionPath)).status).toBe(404);
  expect((await writing.put(versionPath, version)).status).toBe(200);
  // Put back after its deletion, the version returns to its old place at the end, unchanged, and
  // not to the top as a new entry.
  expect((await get(path)).body.piece.refinerHistory.at(-1)).toEqual(saved);
});

test('a full history of an earlier version gives up what stands elsewhere before it gives up a text', async () => {
  const piece = await createPiece({ draft: 'now' });
  // Twenty entries dated from 30 January back to 11 January. Entry 10 consists of lines that also
  // stand in entries 3 and 4, and entry 19 alone carries a label given by the user.
  const entries = Array.from({ length: 20 }, (_, index) => ({
    ranAt: new Date(Date.UTC(2026, 0, 30 - index)).toISOString(),
    inputDraft: index === 10 ? 'text 3\ntext 4' : `text ${index}`,
    result: { revisedDraft: '' },
    isCheckpoint: true,
    checkpointLabel: index === 19 ? 'As sent to Anna' : 'Before a newer draft',
  }));
  await writing.writeWritingFile(`pieces/${piece.id}.json`, { ...piece, refinerHistory: entries });
  const readDrafts = async () =>
    (await writing.readPiece(piece.id)).refinerHistory.map(({ inputDraft }) => inputDraft);
  // Reading a full history must not shorten it. Room is made only when something is added.
  expect(await readDrafts()).toEqual(entries.map(({ inputDraft }) => inputDraft));
  // Neither save names a base, so each puts the former draft into the history: first "now", then
  // "later". That makes 22 entries, of which entry 10 has to go because its text is kept
  // elsewhere.
  for (const draft of ['later', 'latest']) await patch(`/content/pieces/${piece.id}`, { draft });
  const drafts = await readDrafts();
  // Twenty that came by themselves, and that of the user.
  expect(drafts).toHaveLength(21);
  expect(drafts.slice(0, 2)).toEqual(['later', 'now']);
  expect(drafts.at(-1)).toBe('text 19');
  expect(drafts).not.toContain('text 3\ntext 4');
});

test('the interface is given a history without its texts', async () => {
  const { id } = await createPiece({ draft: 'The whole of a book' });
  await post(`/content/pieces/${id}/checkpoint`, { label: 'First' });
  // The header asks for the short answer, which leaves the texts of the versions out.
  const answer = await writing.request(`/content/pieces/${id}`, { headers: { Prefer: 'return=minimal' } });
  const [entry] = (await answer.json()).piece.refinerHistory;
  expect(entry).toMatchObject({ checkpointLabel: 'First', result: { assessment: 'First' } });
  // The entry is searched as one string, so the text would be found in whatever field it was left.
  expect(JSON.stringify(entry)).not.toContain('book');
});

test('the list holds the newest piece first, and a damaged file costs no other its place', async () => {
  // Listing once before the files are written makes sure that the later lists take in files that
  // appear afterwards.
  const { status } = await get('/content/pieces');
  expect(status).toBe(200);
  // The number in the place of the sources is damage inside a readable file: the piece must still
  // be listed, with a sourceCount of 0.
  const piece = { writingType: 'blog', draft: 'two words', sources: 3 };
  // The years 2001 and 2999 put these two at the ends of the list, whatever pieces the other tests
  // have left.
  await writing.writeWritingFile('pieces/piece_old1.json', { ...piece, id: 'piece_old1', createdAt: '2001' });
  await writing.writeWritingFile('pieces/piece_new1.json', { ...piece, id: 'piece_new1', createdAt: '2999' });
  await writing.writeWritingFile('pieces/piece_null.json', 'null');
  await writing.writeWritingFile('pieces/piece_torn.json', '{"draft": "cut sho');
  const list = async () => (await get('/content/pieces')).body.pieces;
  const [newest, ...others] = await list();
  expect(newest).toMatchObject({ id: 'piece_new1', wordCount: 2, sourceCount: 0, refinerPassCount: 0 });
  expect(others.at(-1).id).toBe('piece_old1');
  await patch('/content/pieces/piece_old1', { draft: 'now three words' });
  // The count goes from 2 to 3, so the summary must follow a save and not repeat what was listed
  // before.
  expect((await list()).at(-1)).toMatchObject({ id: 'piece_old1', wordCount: 3 });
  expect((await get('/content/pieces/piece_torn')).status).toBe(404);
  // Neither listing nor reading may write over a torn file, as what is left of its text could
  // still be rescued by hand.
  expect(await writing.readWritingFile('pieces/piece_torn.json')).toBe('{"draft": "cut sho');
});

test('a piece from an earlier version reads like a new one', async () => {
  await writing.writeWritingFile('pieces/piece_older.json', {
    id: 'piece_older',
    writingType: 'press_release',
    title: null,
    brief: { angleNotes: 'Why' },
    draft: '**AB-3:** Text',
    extra: 1,
  });
  // The missing length becomes 450, as fits a press release, and the bold label before the draft
  // is dropped. The null title and the unknown field stay as they were stored.
  expect((await get('/content/pieces/piece_older')).body.piece).toMatchObject({
    title: null,
    brief: { angleNotes: 'Why', targetLength: 450, audience: '' },
    draft: 'Text',
    relatedKeywords: [],
    extra: 1,
  });
});

test.each(['piece_abc', 'piece_abc.def', 'piece_..%2F..%2Fx', 'x'])('%s names no piece', async (id) => {
  // The encoded slashes are decoded before the id is checked, so the third name arrives as
  // piece_../../x and would lead out of the folder. Three letters after the prefix are refused,
  // while four, as in piece_torn, are accepted.
  expect(await get(`/content/pieces/${id}`)).toEqual({ status: 400, body: { error: 'Invalid piece id' } });
});

test('a deleted piece stays deleted', async () => {
  const { id } = await createPiece({ draft: 'Text' });
  expect((await writing.delete(`/content/pieces/${id}`)).body).toEqual({ success: true });
  // The requests run one after the other. The save in particular must not create the file again.
  for (const answer of [
    await writing.delete(`/content/pieces/${id}`),
    await patch(`/content/pieces/${id}`, { draft: 'x' }),
  ]) {
    expect(answer).toEqual({ status: 404, body: { error: 'Piece not found' } });
  }
});

test('a version of an earlier application that was deleted does not come back', async () => {
  const piece = await createPiece({ draft: 'now' });
  const saved = {
    ranAt: '2026-01-30T10:00:00.000Z',
    inputDraft: 'then',
    result: { revisedDraft: 'then' },
    isCheckpoint: true,
    checkpointLabel: 'As sent to Anna',
  };
  await writing.writeWritingFile(`pieces/${piece.id}.json`, { ...piece, refinerHistory: [saved] });
  // The file holds no id for the version, so reading supplies one. It has to come out the same
  // each time, or the deletion could not find the version by it.
  const id = (await writing.readPiece(piece.id)).refinerHistory[0]?.id;
  await writing.delete(`/content/versions/${piece.id}/${id}`);
  expect((await writing.readPiece(piece.id)).refinerHistory).toEqual([]);
});
