import { dirname, join, resolve } from 'node:path';
import { type BuiltApplication, startBuiltApplication } from '../end-to-end/built-application.js';
import { type FakeProvider, startFakeProvider } from '../fake-provider.js';
import { FILE_COUNT, WORDS_EACH } from './generate-many-files.js';
import { writeQuestion } from './generate-text.js';
import { averageMs, type Measure, medianMs, readMegabytes } from './measures.js';
import { selectProfile } from './select-profile.js';

type Api = Awaited<ReturnType<BuiltApplication['connect']>>;

const RUNS = 15;

/** The application over ten years of imported conversations, of which each has a file of its own. */
export async function measureManyFiles(memoryPath: string): Promise<Measure[]> {
  const benchProfile = dirname(memoryPath);
  selectProfile(join(benchProfile, '..', 'many-files'));
  const provider = await startFakeProvider();
  try {
    // The first start reads every file and saves what a search needs of them; the later ones find that.
    const reading = await withApplication(memoryPath, provider, ({ api }) =>
      averageMs(1, () => search(api, 0)),
    );
    const later = await withApplication(memoryPath, provider, (application) =>
      measureStart(application, provider),
    );
    const name = '100,000 files: first search ever, or after an update';
    return [{ name, value: reading, unit: 'ms', target: 10_000 }, ...later];
  } finally {
    await provider.stop();
    selectProfile(benchProfile);
  }
}

async function withApplication<Result>(
  memoryPath: string,
  provider: FakeProvider,
  run: (application: { api: Api; pid: number }) => Promise<Result>,
): Promise<Result> {
  const dataRoot = resolve(memoryPath, '..', '..', '..');
  const application = startBuiltApplication({ dataRoot, userDataDir: '' }, provider.env);
  try {
    return await run({ api: await application.connect(), pid: application.pid });
  } finally {
    await application.quit();
  }
}

async function measureStart(
  { api, pid }: { api: Api; pid: number },
  provider: FakeProvider,
): Promise<Measure[]> {
  await api('/settings/keys', { anthropicApiKey: 'sk-ant-bench' });
  const first = await averageMs(1, () => search(api, 0));
  const searching = await medianMs(RUNS, (run) => search(api, run));
  const waiting = await medianMs(RUNS, (run) => waitForProvider(api, provider, run));
  const listing = await medianMs(3, async () => {
    const { files } = await load(api, '/memory-sources/ChatGPT/imported/files');
    if (files.length !== FILE_COUNT) throw new Error(`${files.length} files were listed`);
  });
  return [
    { name: '100,000 files: first search of a start', value: first, unit: 'ms', target: 3000 },
    { name: '100,000 files: search', value: searching, unit: 'ms', target: 250 },
    { name: '100,000 files: what a chat waits for memory', value: waiting, unit: 'ms', target: 300 },
    { name: "100,000 files: list of a source's files", value: listing, unit: 'ms', target: 1000 },
    { name: '100,000 files: memory of the application', value: readMegabytes(pid), unit: 'MB', target: 1500 },
  ];
}

async function load(api: Api, path: string) {
  return (await api(path)).json();
}

async function search(api: Api, run: number): Promise<void> {
  const question = writeQuestion(run * 30_011, WORDS_EACH);
  const found = await load(api, `/memory-search?q=${encodeURIComponent(question.slice(-20, -1))}`);
  if (found.length === 0) throw new Error('The search found nothing');
}

/** Until the provider has a question, with all that memory adds to it. */
async function waitForProvider(api: Api, provider: FakeProvider, run: number): Promise<void> {
  const asked = new Promise<void>((resolve) => {
    provider.requests.push = (...requests) => {
      resolve();
      return Array.prototype.push.apply(provider.requests, requests);
    };
  });
  const content = writeQuestion(run * 20_011, WORDS_EACH);
  const answer = api('/claude-chat/stream', { messages: [{ role: 'user', content }] });
  await asked;
  // What is saved of the turn belongs to the next wait.
  void answer.then((response) => response.text());
}
