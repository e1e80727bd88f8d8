import { readFile } from 'node:fs/promises';
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { startTestServer } from '../../server/test-server.js';
import { startFakeProvider } from '../fake-provider.js';
import { fileOfLumora, KEYSTONES, PROPOSAL, prepareWriters } from './model-features.js';
import { hurryModels, PROVIDER_FAILURES } from './provider-failures.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const api = await startTestServer({
  settings: { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-5', processingModel: 'claude-sonnet-5' },
});

const KEPT = {
  bio: 'I sail.',
  draft: 'Boats float.',
  ikigai: 'I sail.',
  portrait: null,
  approved: KEYSTONES,
  pending: [PROPOSAL],
};
let prepared: Awaited<ReturnType<typeof prepareWriters>>;

beforeAll(async () => {
  prepared = await prepareWriters(api, provider);
});
beforeEach(provider.reset);
afterEach(() => vi.restoreAllMocks());

async function readKept() {
  const { get } = api;
  const { bioId, pieceId } = prepared;
  const { approved, pending } = JSON.parse(await readFile(fileOfLumora(api), 'utf8'));
  return {
    bio: (await get(`/bio/${bioId}`)).body.draft,
    draft: (await get(`/content/pieces/${pieceId}`)).body.piece.draft,
    ikigai: (await get('/ikigai')).body.doc.center.statement,
    portrait: (await get('/identity-summary')).body.summary,
    approved,
    pending,
  };
}

test.each(PROVIDER_FAILURES)(
  'when the provider %s, every writer says so and changes nothing',
  async (what, answer, reason) => {
    hurryModels(what);
    // An overloaded provider is asked five times where the user waits, and some writers ask for two texts.
    const writers = Object.entries(prepared.writers);
    for (let call = 0; call < 10 * writers.length; call++) answer(provider);
    const told = await Promise.all(
      writers.map(async ([writer, write]) => [writer, await write('anthropic')]),
    );
    expect(told).toEqual(writers.map(([writer]) => [writer, expect.stringMatching(reason)]));
    expect(await readKept()).toEqual(KEPT);
  },
);
