/*
 * Pushes changes from test phones to a running server and checks what the profile holds
 * afterwards: nothing lost, nothing doubled, nothing brought back, nothing of one phone mixed up
 * with that of another. A test usually pushes records, perhaps changes something over the
 * desktop's own routes, and then looks through `readProfile`, which pulls as a phone would. Server
 * and profile are shared by all tests and are not emptied in between. Tests therefore filter by
 * titles of their own, and some depend on their place in the order.
 */
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startPhoneSync, type TestPhone } from './test-phone.js';

const { server, pairNewPhone } = await startPhoneSync();
let phone: TestPhone;
beforeEach(async () => {
  phone = await pairNewPhone();
});

// This has to run before the other tests that push, since it compares the whole profile and not
// just its own records.
test('whatever write fails, in the end everything is there once', async () => {
  // The id is given by the desktop, and the approval in the changes below needs it.
  const { body: proposed } = await server.post('/keystone2/propose', { content: 'The user sails' });
  const changes = {
    conversations: { entries: [{ id: 'c1', content: 'We spoke of tides', conversationTitle: 'Tides: 1' }] },
    journal: { entries: [{ id: 'j1', title: 'Evening', body: 'Quiet' }] },
    notebook: { entries: [{ id: 'n1', title: 'Shopping', body: 'Milk' }] },
    'keystone-verbs': { ops: [{ id: proposed.added.id, op: 'approve' }] },
    todos: { ops: [{ op: 'add', id: 't1', text: 'Call Ada' }] },
    ideas: { ops: [{ op: 'add', id: 'i1', text: 'A boat' }] },
    bookclub: { entries: [{ id: 'pg_1', kind: 'page', bookId: 'bk_1', seq: 1 }] },
    media: { entries: [{ id: 'm1', mime: 'image/png', dataB64: 'AAAA' }] },
    'mobile-backup': { entries: [{ id: 'b1', store: 'cards', data: { cards: [1] } }] },
  };
  // The same changes under the same cursor, as a phone repeats a push that was not taken
  // completely.
  const send = async () => (await phone.push(changes, { cursor: 1 })).body;

  const clear = await obstruct(
    'memories/Kestrelbay/conversations',
    'notebooks/content',
    'memories/Keystone',
    'todos.json',
    'ideas.json',
    'book-club',
    'mobile-media',
    'mobile-backup',
  );
  // Eight blocked places make each of the nine domains fail with its one record. The cursor stays
  // at 0, which tells the phone to send everything again, and a failed write is not reported as a
  // conflict.
  const refused = await send();
  expect(refused).toMatchObject({ applied: true, partial: true, cursor: 0, conflicts: [] });
  expect(Object.values<JsonRecord>(refused.results).map(({ failures }) => failures)).toEqual(
    Object.keys(changes).map(() => 1),
  );
  await clear();

  // Now everything is stored, but as after a crash nobody remembers it.
  const clearLedger = await obstruct('sync/applied-records.jsonl');
  // The records get written this time, but the ledger of applied records does not, so the push
  // still counts as partial and the cursor does not move.
  expect(await send()).toMatchObject({ partial: true, cursor: 0, conflicts: [] });
  await clearLedger();

  // The third push finds its records stored but not noted down. It must recognise them by what is
  // in the profile, or each would be there twice. Only now does the cursor reach 1, and the fourth
  // push is answered without applying anything.
  expect(await send()).toMatchObject({ partial: false, cursor: 1, conflicts: [] });
  expect(await send()).toMatchObject({ applied: false, alreadyApplied: true, cursor: 1 });
  expect(await readProfile()).toEqual({
    turns: ['We spoke of tides'],
    pages: ['Evening: Quiet', 'Shopping: Milk'],
    stores: [{ cards: [1] }],
    todos: ['Call Ada'],
    ideas: ['A boat'],
    bookPages: [1],
    keystones: ['The user sails'],
  });
  expect((await server.get('/media/library')).body.count).toBe(1);
});

test('a note that was edited on the phone replaces its page, unless somebody has worked on that here', async () => {
  const write = (body: string) => phone.push({ notebook: [{ id: 'diary', title: 'Diary', body }] });
  const readPages = async () => (await readProfile()).pages.filter((page) => page.startsWith('Diary'));
  await write('One');
  // The same id with a longer text: the page is replaced and not added to.
  await write('One, two');
  expect(await readPages()).toEqual(['Diary: One, two']);

  const { body: pages } = await server.get('/notebook/pages?profileId=tester');
  const { id } = pages.find(({ title }: JsonRecord) => title === 'Diary');
  await server.put(`/notebook/pages/${id}`, { profileId: 'tester', content: 'Mine' });
  // The page was changed on the desktop after the phone's last write, so the phone's text becomes
  // a page of its own and both survive.
  await write('One, two, three');
  expect(await readPages()).toEqual(['Diary: Mine', 'Diary: One, two, three']);
  const { notifications } = (await server.get('/notifications')).body;
  // `toMatchObject` also compares the length of an array, so this is the only notification that
  // the shared profile may have by now.
  expect(notifications).toMatchObject([{ message: expect.stringContaining('“Diary” in “Mobile”') }]);
});

test('a chat of the phone stands among the conversations, apart from another one of the same name', async () => {
  const say = (id: string, conversationId: string) => ({
    ...{ id, conversationId, conversationTitle: 'On the way' },
    content: `User: Where is ${id}?\n\nAssistant: There.`,
  });
  // Three turns under one title: quay and pier belong to k1, mole to k2. Grouping by title would
  // give one chat with three questions instead of two and one.
  await phone.push({ conversations: [say('quay', 'k1'), say('mole', 'k2'), say('pier', 'k1')] });
  const { conversations } = (await server.get('/past-conversations')).body;
  const found = conversations.filter(({ title }: JsonRecord) => title === 'On the way');
  const counts = found.map(({ id, questionCount }: JsonRecord) => [id, questionCount]).sort();
  expect(counts).toEqual([
    ['k1', 2],
    ['k2', 1],
  ]);
});

test('a chat of the phone is as private as its project, and as the keystones that it repeats', async () => {
  const { id: projectId } = (await server.post('/projects/create', { projectName: 'Knee' })).body;
  // Project and keystone get their protection before the chats arrive, so what the push stores has
  // to take it into account.
  await server.patch(`/projects/${projectId}`, { isPrivate: true });
  const content = 'Takes insulin every morning';
  const { added } = (await server.post('/keystone2/propose', { content, category: 'rule' })).body;
  await server.post('/keystone2/approve', { id: added.id });
  await server.post('/keystone2/edit', { id: added.id, content, sensitivity: 'high' });
  const say = (id: string, answer: string) => ({ id, content: `User: And then?\n\nAssistant: ${answer}` });
  // Every answer contains the search word. The first chat is in the private project, the second
  // mentions the insulin of the sensitive keystone, and the third has neither, so it alone may be
  // shown to an outside AI.
  await phone.push({
    conversations: [
      { ...say('knee', 'Walrus, rest.'), projectId },
      say('sugar', 'Walrus, pack the insulin.'),
      say('map', 'Walrus, pack a map.'),
    ],
  });
  const search = async (headers = {}) => {
    const answer = await server.request('/memory-search?q=walrus&mode=substring', { headers });
    const found: { id: string }[] = JSON.parse(await answer.text());
    return found.map(({ id }) => id).sort();
  };
  // Without the actor header the search finds all three, which proves that they were stored and
  // are only held back below.
  expect(await search()).toEqual(['knee', 'map', 'sugar']);
  expect(await search({ 'x-kestrelbay-actor': 'external-ai' })).toEqual(['map']);
});

test('a phone that was restored from its backup loses nothing and brings nothing back', async () => {
  const turn = (id: string, conversationTitle = 'Plans') => ({ id, content: id, conversationTitle });
  await phone.push({ conversations: [turn('kept'), turn('deleted')] }, { cursor: 1 });
  await phone.push({ notebook: [{ id: 'list', title: 'List', body: 'old' }] }, { cursor: 2 });
  await phone.push({ notebook: [{ id: 'list', title: 'List', body: 'new' }] }, { cursor: 3 });
  const chats = join(server.profileDir, 'memories/Kestrelbay/conversations');
  const [file] = (await readdir(chats)).filter((name) => name.startsWith('Plans'));
  // The file has one turn per line, and `kept` was pushed first. Writing back the first line alone
  // deletes the other turn behind the server's back.
  const [firstLine] = (await readFile(join(chats, file!), 'utf8')).split('\n');
  await writeFile(join(chats, file!), `${firstLine}\n`);

  // What the phone sends after going back to its state at cursor 1: a known turn under a new
  // title, a turn that was deleted here, one that never arrived, and the outdated text of the
  // note.
  const changes = {
    conversations: [turn('kept', 'Renamed'), turn('deleted'), turn('unsent')],
    notebook: [{ id: 'list', title: 'List', body: 'old' }],
  };
  // Cursor 2 lies below the 3 that the desktop has reached. The push is still applied, because it
  // may hold something new, but the cursor does not go back.
  expect((await phone.push(changes, { cursor: 2 })).body).toMatchObject({ applied: true, cursor: 3 });
  // Until the user has it back from the archive, no phone gets it.
  await server.post('/archived-memories/archive', { ids: ['unsent'] });
  expect((await readProfile()).turns).not.toContain('unsent');
  await server.post('/archived-memories/restore', { ids: ['unsent'] });
  const { turns, pages } = await readProfile();
  expect(turns).toEqual(expect.arrayContaining(['kept', 'unsent']));
  // The renamed turn must not appear a second time, and the deleted one must not return.
  expect(turns.filter((text) => ['kept', 'deleted'].includes(text))).toEqual(['kept']);
  expect(pages.filter((page) => page.startsWith('List'))).toEqual(['List: new']);
});

test('chats keep their titles in whatever language, and go on where an earlier version has put them', async () => {
  const titles = ['Schlüssel: wo?', 'Рецепты борща', '東京の旅'];
  const say = (id: string) =>
    titles.map((title, place) => ({ id: `${id}${place}`, content: title, conversationTitle: title }));
  const chats = join(server.profileDir, 'memories/Kestrelbay/conversations');
  // The first title without its ü, colon and question mark, followed by the first eight characters
  // of the device id. Names built like this lose whole titles in other scripts, so the other two
  // titles show that they stay apart.
  const earlier = join(chats, `Schlssel wo__mobile-${phone.deviceId.replace('dev_', '').slice(0, 8)}.jsonl`);
  await mkdir(chats, { recursive: true });
  await writeFile(earlier, '');
  await phone.push({ conversations: say('first') });
  // The turns carry no conversation id, so the second push has to find each chat again by its
  // title.
  await phone.push({ conversations: say('second') });
  const { convs } = (await phone.pull()).read('mobile-chats')!;
  const found = convs.filter(({ title }: JsonRecord) => titles.includes(String(title)));
  expect(found.map(({ title, turns }: JsonRecord) => [title, turns]).sort()).toEqual(
    titles.map((title) => [title, 2]).sort(),
  );
  // Both turns of the first title went into the file that was already there, and no second file
  // was begun for it.
  expect((await readFile(earlier, 'utf8')).trim().split('\n')).toHaveLength(2);
});

test('a note that was edited here, pulled, and edited there stays one page', async () => {
  const write = (body: string) => phone.push({ notebook: [{ id: 'trip', title: 'Trip', body }] });
  const listTrips = async (): Promise<JsonRecord[]> => {
    const { body } = await server.get('/notebook/pages?profileId=tester');
    return body.filter(({ title }: JsonRecord) => title === 'Trip');
  };
  const readTrips = async () => (await readProfile()).pages.filter((page) => page.startsWith('Trip'));
  await write('Tent');
  const [trip] = await listTrips();
  const edit = (content: string) =>
    server.put(`/notebook/pages/${trip!.id}`, { profileId: 'tester', content });
  // Naming the page in the query brings its full text, so the phone really has seen the edit.
  const pull = () => phone.pull(`?mobileNotesWanted=${trip!.id}`);

  await edit('Tent, rope');
  const { cursor } = (await pull()).manifest;
  // The acknowledgement tells the desktop that the phone has the edited text. What the phone
  // writes next is then based on it and may replace the page.
  await phone.request('/sync/ack', { method: 'POST', body: Buffer.from(JSON.stringify({ cursor })) });
  await write('Tent, rope, stove');
  expect(await listTrips()).toHaveLength(1);

  // This answer gets lost, so that the phone never confirms it.
  await edit('Tent, rope, stove, map');
  await pull();
  await write('Tent, rope, stove, cups');
  // Without an acknowledgement the phone's text may rest on the older page. Replacing would lose
  // `map`, so both texts are kept.
  expect(await readTrips()).toEqual(['Trip: Tent, rope, stove, map', 'Trip: Tent, rope, stove, cups']);
});

test('what a restored phone has changed is there, beside what it has lost', async () => {
  // Several bodies in one push are successive states of the same note.
  const write = (cursor: number, ...bodies: string[]) =>
    phone.push({ notebook: bodies.map((body) => ({ id: 'songs', title: 'Songs', body })) }, { cursor });
  const readSongs = async () => (await readProfile()).pages.filter((page) => page.startsWith('Songs'));
  await write(1, 'A');
  await write(2, 'A, B');
  // The restored phone starts from A again. A is already known and changes nothing, but `A, C`
  // does not continue `A, B`, so it gets a page of its own. `A, C, D` and later `A, C, D, E`
  // replace that page, which leaves two pages in the end.
  await write(2, 'A', 'A, C', 'A, C, D');
  await write(3, 'A, C, D, E');
  expect(await readSongs()).toEqual(['Songs: A, B', 'Songs: A, C, D, E']);
});

test('a phone that was paired once more, or restored, goes on with the note that it has', async () => {
  const write = (from: TestPhone, cursor: number, body: string) =>
    from.push({ notebook: [{ id: 'log', title: 'Log', body }] }, { cursor });
  const listLogs = async () => {
    const { body } = await server.get('/notebook/pages?profileId=tester');
    return body.filter(({ title }: JsonRecord) => title === 'Log');
  };
  await write(phone, 8, 'Left');
  await write(phone, 9, 'Left, sailed');
  // The same phone as a new device: its cursors start at 1 again, and it sends the whole history
  // of the note once more. The first two states are known, and the third one continues the page.
  const pairedAnew = await pairNewPhone();
  await write(pairedAnew, 1, 'Left');
  await write(pairedAnew, 2, 'Left, sailed');
  await write(pairedAnew, 3, 'Left, sailed, rested');
  const [{ id }] = await listLogs();
  await phone.pull(`?mobileNotesWanted=${id}`);
  // Here the first device goes on, with cursor 3 although it had already reached 9. Its text
  // contains everything that the page has by now, and there is still one page.
  await write(phone, 3, 'Left, sailed, rested, landed');
  expect(await listLogs()).toHaveLength(1);
  expect((await readProfile()).pages).toContain('Log: Left, sailed, rested, landed');
});

test('what only looks like something earlier is kept', async () => {
  await phone.push({ todos: [{ op: 'add', id: '7', text: 'Call Ada' }] });
  await phone.push({ journal: [{ id: 'mon', title: 'Day', body: 'Rain' }] });
  // The journal entry equals Monday's in title and text but has another id, so it is a second
  // entry. The note shares its id with a to-do, which must not make it count as already applied,
  // since ids are told apart by domain.
  await phone.push({
    journal: [{ id: 'tue', title: 'Day', body: 'Rain' }],
    notebook: [{ id: '7', title: 'Seven', body: 'Note' }],
  });
  const { pages } = await readProfile();
  expect(pages.filter((page) => page === 'Day: Rain')).toHaveLength(2);
  expect(pages).toContain('Seven: Note');
});

test('each phone keeps its own stores, and one whose stores are empty gets those of another', async () => {
  const save = (from: TestPhone, cards: number[], id: string) => {
    // The device id keeps the record ids of different phones apart. An empty list of cards still
    // sits inside a deck, so a store has to be searched in depth to be recognised as empty.
    const entry = { id: `${id}-${from.deviceId}`, store: 'decks', data: { version: 1, decks: [{ cards }] } };
    return from.push({ 'mobile-backup': [entry] });
  };
  const readCards = async (from: TestPhone) =>
    (await readProfile(from)).stores.find(({ decks }) => decks).decks[0].cards;
  const [tablet, successor] = [await pairNewPhone(), await pairNewPhone()];
  await save(phone, [90, 80], 'first');
  await save(tablet, [], 'first');
  // The successor has saved nothing yet. It gets the 90 and 80 of the first phone, not the empty
  // store of the tablet, although that one was saved later.
  expect(await readCards(successor)).toEqual([90, 80]);
  await save(successor, [], 'first');
  expect(await readCards(successor)).toEqual([90, 80]);
  // From its first card on, the successor has its own store. It needs a new record id here, and
  // the store of the first phone stays as it was.
  await save(successor, [70], 'second');
  expect(await readCards(successor)).toEqual([70]);
  expect(await readCards(phone)).toEqual([90, 80]);
});

test('one bad record holds up no other, and the phone hears why', async () => {
  await server.post('/keystone2/propose', { content: 'The user climbs' });
  const { body: keystones } = await server.get('/keystone2/list');
  const keystone = { id: keystones.pending[0].id, op: 'approve', baseVersion: 7 };
  const { body } = await phone.push({
    conversations: [{ id: 'odd', content: 'Odd', model: { toString: '' }, timestamp: { toString: '' } }],
    journal: [null, { id: 'j', title: ' ' }, { id: 'x'.repeat(129), title: 'Long' }],
    'keystone-verbs': [keystone, { id: 'gone', op: 'confirm' }, { id: 'gone', op: 'deny' }],
    todos: [{ op: 'setStatus', id: 'nobody', status: 'done' }, { op: 'add' }, { op: 'dance' }],
    ideas: [
      { op: 'add', id: 'sail', text: 'Sail' },
      { op: 'setStatus', id: 'sail', status: 'done' },
    ],
    bookclub: [
      { kind: 'page', id: 'pg_2', bookId: 'bk_2', seq: 1 },
      { kind: 'page', id: 'pg_3', bookId: 'bk_2', seq: 1 },
      { kind: 'page-void', id: 'pv_1', bookId: 'bk_2', pageId: 'pg_2' },
      { kind: 'page', id: 'pg_4', bookId: 'bk_2', seq: 1 },
      { kind: 'world-model', id: 'w', bookId: '../bk' },
      { kind: 'page-image', id: 'i', bookId: '../bk', seq: 1, dataB64: 'AAAA' },
      { kind: 'constructor', id: 'k', bookId: 'bk_2' },
    ],
    media: [{ id: '../m', dataB64: 'AAAA' }],
    'mobile-backup': [
      { id: 'a', store: 'nul', data: 1 },
      { id: 'b', store: 'cards' },
    ],
  });
  // The reasons come in the order of the domains and of the records within each of them.
  expect(body.conflicts.map(({ reason }: JsonRecord) => reason)).toEqual([
    'error: Page title is required',
    'id-too-long',
    'version-mismatch',
    'not-approved',
    'To-do not found',
    'missing-id',
    'malformed-op',
    'duplicate-seq',
    'malformed-world-model',
    'Invalid book id: "../bk"',
    'unknown-kind: constructor',
    'Invalid media id: "../m"',
    'bad-store-key',
    'no-data',
  ]);
  // Conflicts are final, unlike failed writes: the push is not partial and the cursor moves on, so
  // the phone does not send the bad records again.
  expect(body).toMatchObject({ partial: false, cursor: 1, results: { bookclub: { applied: 3 } } });
  // An idea that the phone marks as done is listed as built. The test that closes further ideas
  // has to stay below this one.
  expect((await server.get('/ideas?status=built')).body.ideas).toHaveLength(1);
});

test('no record of a phone takes the place of a memory that is here', async () => {
  const { body } = await server.post('/keystone/propose', { content: 'Mine' });
  // The id belongs to a keystone that was proposed on the desktop, so the turn is refused and the
  // keystone stays.
  const answer = await phone.push({ conversations: [{ id: body.keystone.id, content: 'Not yours' }] });
  expect(answer.body.conflicts).toEqual([
    { domain: 'conversations', id: body.keystone.id, reason: 'id-in-use' },
  ]);
});

test('what a second phone calls by the same ids is there beside what the first one has sent', async () => {
  const tablet = await pairNewPhone();
  const say = (text: string, photo: string) => ({
    conversations: [{ id: 'm1', content: text, conversationTitle: text }],
    journal: [{ id: 'm1', title: text, body: text }],
    notebook: [{ id: 'm1', title: text, body: text }],
    todos: [{ op: 'add', id: 'm1', text }],
    ideas: [{ op: 'add', id: 'm1', text }],
    media: [{ id: 'm1', mime: 'image/png', dataB64: photo }],
    'mobile-backup': [{ id: 'm1', store: text.toLowerCase(), data: [text] }],
  });
  // Photos of earlier tests are still in the library, so only the difference counts.
  const { count } = (await server.get('/media/library')).body;
  await phone.push(say('Doctor', 'AAAA'));
  const birthday = say('Birthday', 'BBBB');
  // Both phones have a to-do m1. This status has to reach the one that the tablet added and not
  // the first phone's.
  const changes = { ...birthday, todos: [...birthday.todos, { op: 'setStatus', id: 'm1', status: 'done' }] };
  expect((await tablet.push(changes)).body.conflicts).toEqual([]);
  const renamedTablet = await pairNewPhone();
  // A third device sends the tablet's records again, as after pairing anew. They are recognised,
  // or the counts below would be higher.
  expect((await renamedTablet.push(changes)).body.conflicts).toEqual([]);

  const { turns, pages, stores, todos, ideas } = await readProfile();
  const texts = [...turns, ...pages, ...stores.flat(), ...todos, ...ideas];
  const countOf = (text: string) => texts.filter((each) => each === text).length;
  // Four each from turn, store, to-do and idea, where the text stands alone. Journal and notebook
  // put the title before it, which makes the two pages of the next check.
  expect([countOf('Doctor'), countOf('Birthday')]).toEqual([4, 4]);
  expect([countOf('Doctor: Doctor'), countOf('Birthday: Birthday')]).toEqual([2, 2]);
  // The length counts as well: this is the only to-do done so far, so the test that ticks off more
  // must come later.
  expect((await server.get('/todos?status=done')).body.todos).toMatchObject([{ text: 'Birthday' }]);
  expect((await server.get('/media/library')).body.count).toBe(count + 2);
});

test('two notes that phones call the same stay apart, and so do the items that each one ticks off', async () => {
  const tablet = await pairNewPhone();
  const write = (from: TestPhone, id: string, body: string) => from.push({ notebook: [{ id, body }] });
  await write(phone, 'n7', 'Safe: 4711');
  await write(tablet, 'n7', 'Pressure: 140');
  await write(phone, 'n7', 'Safe: 4711, left');
  await write(tablet, 'n7', 'Pressure: 130');
  // Two notes that begin with the same line are still two notes, and none of them has a title, so
  // all go by `Mobile note`.
  await write(phone, 'n8', 'Flour\nBread');
  await write(tablet, 'n8', 'Flour\nNappies');
  const { pages } = await readProfile();
  expect(pages.filter((page) => /Safe|Pressure|Flour/.test(page))).toEqual(
    ['Safe: 4711, left', 'Pressure: 130', 'Flour\nBread', 'Flour\nNappies'].map(
      (body) => `Mobile note: ${body}`,
    ),
  );
  // Each phone gets its own back by the name that it has there, and can go on with the other one's.
  const { body: listed } = await server.get('/notebook/pages?profileId=tester');
  const ids = listed
    .filter(({ mobileNoteId }: JsonRecord) => mobileNoteId === 'n7')
    .map(({ id }: JsonRecord) => id);
  // The array turns into a comma-separated list inside the string, which is the form that the
  // query expects.
  const { bootstrap } = (await phone.pull(`?mobileNotesWanted=${ids}`)).read('mobile-notes');
  // In the pull of the first phone its own note keeps the plain name, and the tablet's gets the
  // device id added, so the two do not collide there.
  expect(ids.map((id: string) => bootstrap[id].mobileNoteId).sort()).toEqual(['n7', `n7-${tablet.deviceId}`]);
  // Writing under the longer name reaches the tablet's page.
  await write(phone, `n7-${tablet.deviceId}`, 'Pressure: 130, fine');
  expect((await readProfile()).pages).toContain('Mobile note: Pressure: 130, fine');

  const add = (from: TestPhone, text: string) =>
    from.push({ todos: [{ op: 'add', id: 't7', text }], ideas: [{ op: 'add', id: 't7', text }] });
  const close = (from: TestPhone, id: string) => {
    const ops = [{ op: 'setStatus', id, status: 'done' }];
    return from.push({ todos: ops, ideas: ops });
  };
  const listClosed = async () => {
    const { todos } = (await server.get('/todos?status=done')).body;
    const { ideas } = (await server.get('/ideas?status=built')).body;
    // To-dos have a text and ideas a summary. The ending picks out the items of this test.
    return [...todos, ...ideas]
      .map(({ text, summary }) => text ?? summary)
      .filter((text) => / it$/.test(text));
  };
  await add(phone, 'Take it');
  await add(tablet, 'Water it');
  // The tablet has not pulled yet, so t7 can only mean the item that it added itself.
  await close(tablet, 't7');
  expect(await listClosed()).toEqual(['Water it', 'Water it']);
  // From now on it shows both, by the ids that they have here.
  const { cursor } = (await tablet.pull()).manifest;
  await tablet.request('/sync/ack', { method: 'POST', body: Buffer.from(JSON.stringify({ cursor })) });
  // After the acknowledged pull the tablet goes by the desktop's ids, where t7 is the first
  // phone's item. The same request now closes the other one.
  await close(tablet, 't7');
  expect((await listClosed()).sort()).toEqual(['Take it', 'Take it', 'Water it', 'Water it']);
});

test('a note stays what somebody has typed, here and on the phone', async () => {
  const body = 'Tiles: 5*3=15 and 2*4=8\n# 12, <b> and __4711__';
  await phone.push({ notebook: [{ id: 'sums', title: 'Sums', body }] });
  const { body: pages } = await server.get('/notebook/pages?profileId=tester');
  const { id } = pages.find(({ title }: JsonRecord) => title === 'Sums');
  const { content } = (await server.get(`/notebook/pages/${id}?profileId=tester`)).body;
  // Typed text is escaped and not read as markup: the asterisks, the hash and the underscores
  // stay, and only the line break becomes a tag.
  expect(content).toBe('<p>Tiles: 5*3=15 and 2*4=8<br># 12, &lt;b&gt; and __4711__</p>');
  await server.put(`/notebook/pages/${id}`, {
    profileId: 'tester',
    content: content.replace('</p>', ' ok</p>'),
  });
  // After an edit of the HTML the phone gets plain text again, with the same characters as before
  // and the added word.
  expect((await readProfile()).pages).toContain(`Sums: ${body} ok`);
});

/** What a phone sees that asks for everything. */
async function readProfile(from = phone) {
  // Pulls twice: the first answer only lists chats, notes and stores, and their keys go into the
  // second query to get the contents. The default phone is looked up at each call, so it is the
  // one of the running test.
  const { read } = await from.pull();
  const keysOf = (domain: string, list: string, key: string) =>
    encodeURIComponent(
      (read(domain)?.[list] ?? []).map((entry: Record<string, string>) => entry[key]).join(),
    );
  // The server cuts these lists at 60 chats, 200 notes and 20 stores. Beyond that, contents would
  // be missing here although they are in the profile.
  const whole = await from.pull(
    `?mobileChatsWanted=${keysOf('mobile-chats', 'convs', 'key')}` +
      `&mobileNotesWanted=${keysOf('mobile-notes', 'pages', 'id')}` +
      `&mobileBackupWanted=${keysOf('mobile-backup', 'stores', 'store')}`,
  );
  // biome-ignore lint/suspicious/noExplicitAny: see the test phone
  const payloads = (domain: string): any[] => Object.values(whole.read(domain)?.bootstrap ?? {});
  return {
    turns: payloads('mobile-chats').flatMap(({ entries }) =>
      entries.map(({ content }: JsonRecord) => content),
    ),
    pages: payloads('mobile-notes').map(({ title, body }) => `${title}: ${body}`),
    stores: payloads('mobile-backup').map(({ data }) => data),
    todos: read('todos')?.map(({ text }: JsonRecord) => text),
    ideas: read('ideas')?.map(({ summary }: JsonRecord) => summary),
    bookPages: read('bookclub')?.books.map(({ inventory }: { inventory: JsonRecord }) => inventory.pageCount),
    keystones: read('keystones')?.approved.map(({ content }: JsonRecord) => content),
  };
}

/** Puts something else where these files and folders belong, so that the system refuses to write there. */
async function obstruct(...names: string[]): Promise<() => Promise<void>> {
  const paths = names.map((name) => join(server.profileDir, name));
  for (const path of paths) {
    await mkdir(dirname(path), { recursive: true });
    // There may be nothing to move away yet, which is why a failure is ignored here.
    await rename(path, `${path}.away`).catch(() => {});
    // A folder takes the place of a .json or .jsonl file, and an empty file that of a folder, so
    // writing fails either way.
    if (/\.jsonl?$/.test(path)) await mkdir(path);
    else await writeFile(path, '');
  }
  // The caller has to run this before the next step that needs these paths, or they stay blocked
  // for the tests that follow as well.
  return async () => {
    for (const path of paths) {
      await rm(path, { recursive: true });
      // Fails where nothing had been moved away, and then the path is simply free again.
      await rename(`${path}.away`, path).catch(() => {});
    }
  };
}
