import { once } from 'node:events';
import { watch } from 'node:fs';
import { mkdir, mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { startFakeProvider } from '../fake-provider.js';
import { type BuiltApplication, moveInto, startBuiltApplication } from './built-application.js';

type Api = Awaited<ReturnType<BuiltApplication['connect']>>;

/** So long that its end is not written yet when the power goes. */
const LONG_TEXT = 'The ferry leaves at nine. '.repeat(60_000);

const folder = await mkdtemp(join(tmpdir(), 'plug-'));
const home = await moveInto(folder);
const provider = await startFakeProvider();
const profileDir = join(home.dataRoot, 'users', 'alice');
await mkdir(profileDir, { recursive: true });
await writeFile(join(home.userDataDir, 'settings.json'), JSON.stringify({ activeProfileId: 'alice' }));

let application: BuiltApplication | undefined;
afterAll(async () => {
  await application?.pullThePlug();
  await provider.stop();
  await rm(folder, { recursive: true, maxRetries: 3 });
});

/** What the application has said is stored. */
const stored = { graph: 0, memories: [] as string[] };
let count = 0;

async function saveGraph(api: Api): Promise<void> {
  const version = ++count;
  const nodes = [{ id: 'note', position: { x: 0, y: 0 }, data: { version, text: LONG_TEXT } }];
  const { ok } = await api('/persist-graph', { graphId: 'trip', graph: { nodes, edges: [] } });
  expect(ok).toBe(true);
  stored.graph = version;
}

async function addMemory(api: Api): Promise<void> {
  const name = `memory-${++count}`;
  const { ok } = await api('/transcripts/append', { graphId: 'trip', lines: [`${name} ${LONG_TEXT}`] });
  expect(ok).toBe(true);
  stored.memories.push(name);
}

/** Resolves when the first bytes reach the disk. */
async function untilWritten(folderName: string): Promise<void> {
  const watcher = watch(join(profileDir, 'memories', 'Kestrelbay', folderName));
  await once(watcher, 'change');
  watcher.close();
}

/** Each ends when the plug is to be pulled. The memory comes first: half a line of it must not spoil the next one. */
const MOMENTS: ((api: Api) => Promise<unknown>)[] = [
  function duringMemoryWrite(api) {
    addMemory(api).catch(() => {});
    return untilWritten('conversations');
  },
  function duringGraphSave(api) {
    saveGraph(api).catch(() => {});
    return untilWritten('source');
  },
  async function duringAnswer(api) {
    provider.reply('One word after the other. '.repeat(1000), { pauseMs: 5 });
    const answer = await api('/claude-chat/stream', { messages: [{ role: 'user', content: 'When?' }] });
    await answer.body!.getReader().read();
  },
];

async function expectAllStored(api: Api): Promise<void> {
  const { graph } = await (await api('/graph/trip')).json();
  expect(graph.nodes[0].data.version).toBeGreaterThanOrEqual(stored.graph);
  expect(graph.nodes[0].data.text.length).toBe(LONG_TEXT.length);

  const found = await (await api('/memory-search?q=memory-&mode=substring&collapse=0&max=1000')).json();
  const names = found.map(({ content }: { content: string }) => content.split(' ')[0]);
  expect(names).toEqual(expect.arrayContaining(stored.memories));

  const { keys } = await (await api('/settings/keys')).json();
  expect(keys.anthropic).toEqual({ configured: true, last4: '4711' });
}

async function listFiles(): Promise<string[]> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  return entries.filter((entry) => entry.isFile()).map(({ parentPath, name }) => join(parentPath, name));
}

test('a power cut loses nothing that was stored, and the next start is clean', async () => {
  application = startBuiltApplication(home, provider.env);
  let api = await application.connect();
  await api('/settings/keys', { anthropicApiKey: 'sk-ant-test-4711' });

  for (const moment of MOMENTS) {
    await Promise.all([saveGraph(api), addMemory(api)]);
    await moment(api);
    await application.pullThePlug();
    for (const path of await listFiles()) {
      if (path.endsWith('.json')) JSON.parse(await readFile(path, 'utf8'));
    }

    application = startBuiltApplication(home, provider.env);
    api = await application.connect();
    await expectAllStored(api);
  }
  // They are removed while the application is used already.
  await vi.waitFor(
    async () => expect((await listFiles()).filter((path) => path.includes('.tmp'))).toEqual([]),
    20_000,
  );
});
