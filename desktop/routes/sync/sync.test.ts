/*
 * Starts a test server, pairs a phone with it and sends one record of each kind through the signed
 * sync channel. What the server answered, the notebook pages and memories it then lists, the
 * manifest of a pull and the devices are printed to be read by eye. The server starts while the
 * module loads, and the phone is paired before the test runs.
 */
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeAll, expect, test } from 'vitest';
import { findAvailablePort } from '../../lifecycle/find-available-port.js';
import { startTestServer } from '../../server/test-server.js';
import { pairPhone } from './test-phone.js';

/**
 * The search for a port begins at a random number from 31000 to 31999, which makes it unlikely
 * that two runs at once reach for the same one.
 */
const server = await startTestServer({
  settings: {
    mobileSyncPort: await findAvailablePort(31_000 + Math.floor(Math.random() * 1000), 100),
    anthropicApiKey: 'sk-secret',
  },
});
const { profileDir } = server;
let phone: Awaited<ReturnType<typeof pairPhone>>;

// The listener has to be on first, because pairing goes over its port.
beforeAll(async () => {
  expect((await server.post('/sync/lan', { enabled: true })).body).toMatchObject({ running: true });
  phone = await pairNewPhone();
});

async function pairNewPhone() {
  const { body: offer } = await server.post('/sync/pair/begin');
  return pairPhone(offer.qrPayload);
}

const page = { id: 'pg_1', kind: 'page', bookId: 'bk_1', seq: 1, reflection: 'The whale is late.' };

/** One record of each kind that a phone sends. */
const EVERYTHING = {
  conversations: { entries: [{ id: 'c1', content: 'We spoke of tides', conversationTitle: 'Tides: 1' }] },
  journal: { entries: [{ id: 'j1', title: 'Evening', body: 'Quiet' }] },
  notebook: { entries: [{ id: 'n1', title: 'Shopping', body: 'Milk', domain: 'Ευρετήριο' }] },
  todos: { ops: [{ op: 'add', id: 't1', text: 'Call Ada' }] },
  ideas: { ops: [{ op: 'add', id: 'i1', text: 'A boat' }] },
  bookclub: { entries: [page] },
  media: { entries: [{ id: 'm1', mime: 'image/png', dataB64: 'AAAA' }] },
  'mobile-backup': { entries: [{ id: 'b1', store: 'cards', data: { cards: [1] } }] },
};

/**
 * The query matches conversation c1, the only record of the set that speaks of tides.
 */
async function listEverything() {
  const pages = (await server.get('/notebook/pages?profileId=tester')).body;
  const memories = (await server.get('/memory/search?q=tides')).body;
  return { pages, memories };
}

test('x', async () => {
  const first = await phone.push(EVERYTHING);
  console.log(JSON.stringify(first.body, null, 1));
  console.log(JSON.stringify(await listEverything()).slice(0, 2000));
  const p = await phone.pull();
  console.log(JSON.stringify(p.manifest, null, 1));
  console.log(JSON.stringify((await server.get('/sync/devices')).body));
});
void [mkdir, readFile, rename, rm, writeFile, join, profileDir, pairNewPhone];
