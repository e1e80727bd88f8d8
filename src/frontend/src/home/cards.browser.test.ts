import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import type { SettingsValues } from '#desktop/settings/settings-values.js';
import { openPage } from '#desktop/testing/browser.js';
import { servePage } from '#desktop/testing/serve-page.js';
import {
  applyMode,
  clearChoice,
  rememberChoice,
} from '#desktop/utils/models/model-policy/processing-dial.js';
import { describeRouting, selectableModels } from '#desktop/utils/models/model-policy/routing-report.js';
import type { TodaysInsight } from '#shared/profile/daily-insight.js';

const address = await servePage('src/frontend/src/home/testing/cards-page.tsx');

type Answer = unknown | ((body: Record<string, string>) => unknown);

/** Answers by the path below `/api/`; a number is the status of a failure. What was sent is noted. */
async function openCards(answers: Record<string, Answer>): Promise<{ page: Page; sent: unknown[] }> {
  const page = await openPage();
  const sent: unknown[] = [];
  await page.route('**/api/**', async (route) => {
    const path = new URL(route.request().url()).pathname.replace('/api/', '');
    const body = route.request().postDataJSON();
    if (route.request().method() === 'POST') sent.push({ [path]: body });
    const answer = answers[path] ?? 404;
    const result = typeof answer === 'function' ? answer(body) : answer;
    await route.fulfill(typeof result === 'number' ? { status: result, json: {} } : { json: result });
  });
  await page.goto(address);
  return { page, sent };
}

const FILE = 'hf_someone_Small-4B.Q4_K_M.gguf';

/** The server's own rules, over settings that exist only here. */
function policyRoutes(settings: Partial<SettingsValues>): Record<string, Answer> {
  const downloadedLocalModels = [FILE];
  const save = (change: Partial<SettingsValues>) => Object.assign(settings, change);
  return {
    'model-policy/routing': () => ({
      ...describeRouting(settings, { downloadedLocalModels }),
      recent: { local: 2, cloud: 1, windowHours: 24, available: true },
      choices: selectableModels(settings, downloadedLocalModels),
    }),
    'model-policy/mode': ({ mode }: { mode: string }) =>
      save(applyMode(mode, settings, { downloadedLocalModels })),
    'model-policy/function': ({ key, model }: { key: string; model: string }) =>
      save(model ? rememberChoice(key, model, settings) : clearChoice(key, settings)),
    'settings/background-cloud-consent': ({ enabled }: { enabled: boolean }) =>
      save({ backgroundCloudConsent: enabled }),
  };
}

test('background work goes to the cloud only once the user has agreed, and each function can go its own way', async () => {
  const settings: Partial<SettingsValues> = { anthropicApiKey: 'sk-ant-1' };
  Object.assign(settings, applyMode('local', settings, { downloadedLocalModels: [FILE] }));
  const routes = policyRoutes(settings);
  const { page, sent } = await openCards(routes);
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const isCurrent = (mode: string) => page.locator('[aria-pressed=true]', { hasText: mode }).waitFor();

  await button('Details').click();
  await isCurrent('Local');
  await button('Cloud').click();
  await button('Cancel').click();
  expect(sent).toEqual([]);
  await button('Cloud').click();
  await button('Allow and switch to Cloud').click();
  await isCurrent('Cloud');
  expect(sent).toEqual([
    { 'settings/background-cloud-consent': { enabled: true } },
    { 'model-policy/mode': { mode: 'cloud' } },
  ]);

  // The first model of the list would look like the user's choice, and could not be chosen.
  await expect.poll(() => page.getByLabel('Cloud default').textContent()).toBe('Default');
  const model = page.getByLabel('Model of Thread briefs');
  await model.click();
  await page.getByRole('option', { name: 'hf_someone_Small-4B' }).click();
  await isCurrent('Hybrid');
  await model.click();
  await page.getByRole('option', { name: 'Default' }).click();
  await page.locator('[title^="Inheriting the default"]', { has: model }).waitFor();

  routes['settings/background-cloud-consent'] = 500;
  await button('Revoke').click();
  await page.getByText('Could not turn that off').waitFor();
});

test('work at night that costs nothing is not said to be off', async () => {
  const settings: Partial<SettingsValues> = { anthropicApiKey: 'sk-ant-1' };
  Object.assign(settings, applyMode('local', settings, { downloadedLocalModels: [FILE] }));
  Object.assign(settings, rememberChoice('ideaMiner', 'claude-opus-4-8', settings));
  const { page } = await openCards(policyRoutes(settings));
  await page.getByText('Hybrid · Last 24h: 2 local · 1 cloud').waitFor();
});

const INSIGHT = {
  id: 'i1',
  content: 'Before each decision you go to the sea.',
  flavor: 'pattern',
  sourceMemoryIds: [],
  sourceKeystoneIds: ['k1'],
  lumoraVoiced: false,
  authorModel: 'local:Small-4B.GGUF',
  insightDate: null,
  timestamp: null,
};

test("the day's insight is revealed by keyboard, and neither a failure nor a new attempt loses it", async () => {
  const today: TodaysInsight = { state: 'available', lumoraActive: false };
  const answers: Record<string, Answer> = {
    'daily-insight/today': today,
    'daily-insight/generate': 504,
    'daily-insight/provenance/i1': { sources: [], keystones: [{ id: 'k1', content: 'Sails on Sundays.' }] },
  };
  const { page } = await openCards(answers);
  const reveal = page.getByRole('button', { name: "Reveal today's insight" });
  await reveal.press('Enter');
  await page.getByText('generate: 504').waitFor();
  await page.getByRole('button', { name: 'Try again' }).click();
  answers['daily-insight/generate'] = { insight: INSIGHT };
  await reveal.press('Space');
  await page.getByText('Daily Insight · Pattern').waitFor();
  await page.getByText('Small-4B', { exact: true }).waitFor();
  await page.getByRole('button', { name: 'Drawn from 1 keystone ▾' }).click();
  await page.getByText('Sails on Sundays.').waitFor();

  answers['daily-insight/generate'] = 500;
  await page.getByRole('button', { name: 'Generate another insight' }).click();
  await page.getByText('regenerate: 500').waitFor();
  await page.getByText(INSIGHT.content).waitFor();
});

test.each([
  [{ state: 'locked', current: 47, memoriesNeeded: 1 }, 'Create 1 more memory to unlock'],
  [{ state: 'locked', current: 47, memoriesNeeded: 3 }, '(47 of 50)'],
  [500, 'Could not load daily insight state.'],
])('with %j the card says "%s"', async (today, text) => {
  const { page } = await openCards({ 'daily-insight/today': today });
  await page.getByText(text).waitFor();
});
