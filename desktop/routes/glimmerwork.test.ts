import { mkdir, readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { JsonRecord } from '#shared/values/unknown-values.js';
import { startTestServer } from '../server/test-server.js';
import { startFakeProvider } from '../testing/fake-provider.js';

const provider = await startFakeProvider();
afterAll(provider.stop);
beforeEach(provider.reset);
for (const [name, address] of Object.entries(provider.env)) vi.stubEnv(name, address);
const { get, post, host, profileDir } = await startTestServer({
  settings: { anthropicApiKey: 'a', xaiApiKey: 'x', anthropicModel: 'claude-opus-4-8' },
});
const piecesDir = join(profileDir, 'glimmerwork-piece', 'pieces');

const THREE = 'https://unpkg.com/three@0.165.0/build/three.module.js';
const PAGE = `<!DOCTYPE html><html><script type="module" src="${THREE}"></script>${' '.repeat(1024)}</html>`;

const reply = (title: string, page = PAGE) =>
  provider.reply(`\`\`\`json\n{"title": "${title}"}\n\`\`\`\n\`\`\`html\n${page}\n\`\`\``);
const commission = (fields: JsonRecord = {}) => post('/glimmerwork/generate', fields);
const lastPrompt = () => JSON.stringify(provider.requests.at(-1)?.body);

test('a piece is made, credited and kept, and runs with the libraries of the application', async () => {
  reply('Hello, World!');
  const request = {
    category: ' TIDAL forces beyond the horizon',
    custom: true,
    numericSeed: 42,
    projectId: 'p',
  };
  const { status, body } = await commission({ ...request, seeds: [' ', 3, 'Silk', ...'abcdefgh'] });
  const seeds = ['Silk', ...'abcdefg'];
  const model = { id: 'claude-opus-4-8', label: 'Claude Opus 4.8', provider: 'anthropic' };
  const category = 'tidal forces beyond the ';
  const told = { title: 'Hello, World!', statement: '', model, category };
  expect({ status, body }).toEqual({
    status: 200,
    body: {
      ...{ success: true, ...told, seeds, needsAttention: false, reasons: [] },
      slug: expect.stringMatching(/^hello-world-[0-9a-f]{4}$/),
    },
  });
  expect(lastPrompt()).toContain(`The curator has chosen the word '${category}'`);
  expect(lastPrompt()).toContain('mulberry32(42)');

  const piece = (await get(`/glimmerwork/piece/..%2F${body.slug}`)).body;
  expect(piece.manifest).toMatchObject({
    ...{ schema: 'gw-piece@1', slug: body.slug, ...told, custom: true, projectId: 'p' },
    prompt: { guidance: null, seeds, numericSeed: 42, craft: 'Silk', mode: 'world' },
    ...{ libs: ['three@0.165.0'], detected: 'dom-css' },
  });
  expect(piece.html).toContain('src="/gw-lib/three@0.170.0/build/three.module.js"');
  expect(piece.storedHtml).toContain(THREE);
  expect(piece.storedHtml).toMatch(
    /^<!DOCTYPE html>\n<!-- "Hello, World!" — created by Claude Opus 4.8 via .+ -->/,
  );
  expect(await readFile(join(piecesDir, body.slug, 'piece.html'), 'utf8')).toBe(piece.storedHtml);

  await writeFile(join(piecesDir, body.slug, 'manifest.json'), '{"title":');
  expect((await get(`/glimmerwork/piece/${body.slug}`)).body.manifest).toBeNull();
});

test('a hand that nobody chose can be drawn again from its number', async () => {
  reply('One');
  reply('Two');
  reply('Three');
  const first = (await commission({ numericSeed: 7, seeds: [] })).body.seeds;
  expect(first.length).toBeGreaterThan(1);
  expect((await commission({ numericSeed: 7 })).body.seeds).toEqual(first);
  const { body } = await post('/glimmerwork/draw', { category: 'beautiful', seed: 7 });
  expect(Object.values(body.hand)).toEqual(first);
  expect((await commission({ noSeeds: true })).body.seeds).toEqual([]);
  // By then, two others of the category are in the library.
  expect(lastPrompt()).toContain(String.raw`\"Two\" (dom-css), \"One\" (dom-css)`);
});

test('a place knows all that was made for it, newest first, and its project the pieces from before', async () => {
  const wishes = { place: 'trip/node', projectId: 'garden', seeds: ['Silk'] };
  for (const title of ['First', 'Second']) {
    reply(title);
    await commission(wishes);
  }
  reply('Elsewhere');
  await commission({ ...wishes, place: 'trip/other' });
  const path = join(piecesDir, 'old-1', 'manifest.json');
  await mkdir(join(path, '..'), { recursive: true });
  await writeFile(
    path,
    JSON.stringify({ slug: 'old-1', title: 'Old', projectId: 'garden', created: '2025' }),
  );

  const { pieces } = (await get('/glimmerwork/pieces?place=trip/node&projectId=garden')).body;
  expect(pieces.map(({ title }: { title: string }) => title)).toEqual(['Second', 'First', 'Old']);
  expect(pieces[0]).toMatchObject({ model: { label: 'Claude Opus 4.8' }, seeds: ['Silk'] });
});

test('a model that only thought is asked once more, to write at once', async () => {
  provider.reply('', { outOfTokens: true });
  reply('At last');
  expect((await commission()).body.title).toBe('At last');
  expect(provider.requests.map(({ body }) => 'thinking' in body)).toEqual([true, false]);
  provider.reply('');
  provider.reply('');
  expect(await commission()).toEqual({
    status: 502,
    body: { error: 'The model spent its whole budget thinking and returned no piece.' },
  });
});

test('a commission that fails says why, and leaves nothing behind', async () => {
  const before = await readdir(piecesDir);
  const fail = async (fields: JsonRecord) => {
    const { status, body } = await commission(fields);
    return [status, body.error];
  };
  expect(await fail({ provider: 'mistral' })).toEqual([400, 'Unknown provider: mistral']);
  expect(await fail({ provider: 'openai' })).toEqual([502, expect.stringContaining('API key')]);
  expect(await fail({ provider: 'local' })).toEqual([502, expect.stringContaining('No local model loaded')]);
  expect(provider.requests).toEqual([]);
  provider.fail(529);
  expect(await fail({ provider: 'xai' })).toEqual([502, expect.stringContaining('Overloaded')]);
  provider.reply('```html\n<!doctype html><html><script>');
  expect(await commission()).toEqual({
    status: 422,
    body: {
      error: 'No complete HTML piece was found — the reply may have been cut short. Try again?',
      reasons: ['no HTML block was found in the response'],
    },
  });
  expect(await readdir(piecesDir)).toEqual(before);
  expect(await get('/glimmerwork/piece/!!!')).toEqual({ status: 400, body: { error: 'Invalid slug' } });
  expect(await get('/glimmerwork/piece/gone')).toEqual({ status: 404, body: { error: 'Piece not found' } });
});

test('those who can be commissioned are the ones with a key, and a model on this computer', async () => {
  const cloud = [
    { id: 'anthropic', name: 'Claude' },
    { id: 'xai', name: 'Grok' },
  ];
  expect((await get('/glimmerwork/providers')).body).toEqual({ providers: cloud });
  const modelsDir = join(host.dataRoot, 'local-models');
  await mkdir(modelsDir, { recursive: true });
  await writeFile(join(modelsDir, 'Small.GGUF'), '');
  const { body } = await get('/glimmerwork/providers');
  expect(body).toEqual({ providers: [...cloud, { id: 'local', name: 'Local model' }] });
});

test.each([
  [['palette'], 'world', ['palette']],
  [['interaction', 'colour'], 'world', []],
  [['interaction'], 'anything', ['interaction']],
])('of a hand, %j is drawn for %s: %j', async (axes, mode, drawn) => {
  const { body } = await post('/glimmerwork/draw', { axes, mode });
  expect(Object.keys(body.hand)).toEqual(drawn);
});
