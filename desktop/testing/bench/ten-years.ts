import { dirname, join, resolve } from 'node:path';
import { chromium, type Page, type Request } from 'playwright-core';
import { VIEW_IDS } from '#shared/application/view-ids.js';
import { findBrowser } from '../../shell/browser/find-browser.js';
import { startBuiltApplication } from '../end-to-end/built-application.js';
import type { Measure } from './measures.js';
import { selectProfile } from './select-profile.js';
import { watchApplication } from './watch-application.js';

/** Nothing more is asked for after such a pause. */
const CALM_MS = 200;

/** A screen says so itself while it loads. */
const LOOK_AT_NEXT_FRAME = `new Promise((resolve) => requestAnimationFrame(() => setTimeout(() =>
  resolve(document.querySelector('[role=status] .animate-spin, [role=status][aria-label^=Loading]') !== null))))`;

/** Whether somebody finds what they came for on each screen, after ten years of use. */
export async function measureTenYears(memoryPath: string): Promise<Measure[]> {
  const benchProfile = dirname(memoryPath);
  selectProfile(join(benchProfile, '..', 'ten-years'));
  const dataRoot = resolve(memoryPath, '..', '..', '..');
  const application = startBuiltApplication({ dataRoot, userDataDir: '' });
  const browser = await chromium.launch({ executablePath: findBrowser() ?? undefined });
  try {
    const api = await application.connect();
    await api('/settings', { setupCompleted: true });
    const page = await browser.newPage({ viewport: { width: 1400, height: 900 } });
    await page.goto(await application.findWindow(), { waitUntil: 'load' });
    // The first look at all files belongs to the start, which has a target of its own.
    await (await api('/memory-search?q=boat')).text();
    const watch = watchApplication(api, application.pid);
    const waits = new Map<string, number>();
    for (const view of VIEW_IDS) waits.set(view, await openScreen(page, view));
    const { longestAnswerMs } = await watch.end();
    const [[slowest, slowestMs]] = [...waits].sort(([, a], [, b]) => b - a) as [[string, number]];
    return [
      { name: `ten years: slowest screen (${slowest})`, value: slowestMs, unit: 'ms', target: 1000 },
      {
        name: 'ten years: longest wait for an answer meanwhile',
        value: longestAnswerMs,
        unit: 'ms',
        target: 100,
      },
    ];
  } finally {
    await browser.close();
    await application.quit();
    selectProfile(benchProfile);
  }
}

/** From the click on it until all that the screen has asked for is drawn. */
async function openScreen(page: Page, view: string): Promise<number> {
  const unanswered = new Set<Request>();
  const onRequest = (request: Request) => void (request.method() === 'GET' && unanswered.add(request));
  const onEnd = (request: Request) => void unanswered.delete(request);
  page.on('request', onRequest).on('requestfinished', onEnd).on('requestfailed', onEnd);
  const startedAt = performance.now();
  await page.evaluate(
    `dispatchEvent(new CustomEvent('kestrelbay:switch-view', { detail: { view: '${view}' } }))`,
  );
  let drawnAt: number | undefined;
  while (!drawnAt || performance.now() - drawnAt < CALM_MS) {
    const isLoading = await page.evaluate<boolean>(LOOK_AT_NEXT_FRAME);
    if (isLoading || unanswered.size > 0) drawnAt = undefined;
    else drawnAt ??= performance.now();
  }
  page.off('request', onRequest).off('requestfinished', onEnd).off('requestfailed', onEnd);
  return drawnAt - startedAt;
}
