import { resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import { chromium } from 'playwright-core';
import { readNdjson } from '#shared/values/ndjson.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { findBrowser } from '../../shell/browser/find-browser.js';
import { startBuiltApplication } from '../end-to-end/built-application.js';
import { startFakeProvider } from '../fake-provider.js';
import type { Measure } from './measures.js';

const TURNS = 15;

/** What the user waits for first: the interface, and the first words of an answer. */
export async function measureFirstScreen(memoryPath: string): Promise<Measure[]> {
  const dataRoot = resolve(memoryPath, '..', '..', '..');
  const provider = await startFakeProvider();
  const application = startBuiltApplication({ dataRoot, userDataDir: '' }, provider.env);
  try {
    const api = await application.connect();
    const { paintMs, scriptKilobytes } = await openInterface(await application.findWindow());
    await api('/settings/keys', { anthropicApiKey: 'sk-ant-bench' });
    const waits: number[] = [];
    for (let turn = 0; turn < TURNS; turn++) waits.push(await waitForWords(api, provider));
    return [
      { name: 'first paint of the interface', value: paintMs, unit: 'ms', target: 1000 },
      { name: 'compressed script of the first load', value: scriptKilobytes, unit: 'KB', target: 400 },
      {
        name: "first words behind the provider's",
        value: waits.sort((a, b) => a - b)[Math.floor(TURNS / 2)]!,
        unit: 'ms',
        target: 20,
      },
    ];
  } finally {
    await application.quit();
    await provider.stop();
  }
}

async function openInterface(address: string) {
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    const page = await browser.newPage();
    const scripts: Promise<Buffer>[] = [];
    page.on('response', (response) => {
      if (response.request().resourceType() !== 'script') return;
      // What is still on its way when the first paint is there does not belong to the first load.
      scripts.push(response.body().catch(() => Buffer.alloc(0)));
    });
    await page.goto(address, { waitUntil: 'load' });
    await page.waitForFunction('performance.getEntriesByName("first-contentful-paint").length > 0');
    const paintMs = await page.evaluate<number>(
      'performance.getEntriesByName("first-contentful-paint")[0].startTime',
    );
    const sizes = (await Promise.all(scripts)).map((script) => gzipSync(script).length);
    return { paintMs, scriptKilobytes: sizes.reduce((sum, size) => sum + size, 0) / 1024 };
  } finally {
    await browser.close();
  }
}

type Api = Awaited<ReturnType<ReturnType<typeof startBuiltApplication>['connect']>>;
type Provider = Awaited<ReturnType<typeof startFakeProvider>>;

/** From the moment in which the provider has the question, and answers, to the first words on this side. */
async function waitForWords(api: Api, provider: Provider): Promise<number> {
  let askedAt = 0;
  provider.requests.push = (...requests) => {
    askedAt = performance.now();
    return Array.prototype.push.apply(provider.requests, requests);
  };
  const messages = [{ role: 'user', content: 'When?' }];
  const answer = await api('/claude-chat/stream', { messages, wantsPieces: true });
  for await (const event of readNdjson(answer.body!)) {
    if (isRecord(event) && event.type === 'text-piece') return performance.now() - askedAt;
  }
  throw new Error('The provider was not heard');
}
