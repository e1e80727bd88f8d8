import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
const comeBack = () => page.evaluate(() => window.dispatchEvent(new Event('focus')));
const count = (label: string) => page.locator('dl > div', { hasText: label }).locator('dd').textContent();

test('a new user finds an empty studio, and what was made elsewhere when they come back to the window', async () => {
  await page.getByText('No projects yet').waitFor();
  await expect.poll(() => count('Projects')).toBe('0');
  await expect.poll(() => page.getByText('could not be loaded').count()).toBe(0);
  await expect.poll(() => page.locator('dd', { hasText: '–' }).count()).toBe(0);

  await server.post('/projects/create', { projectName: 'Alpine trip' });
  await server.post('/todos', { text: 'Pack the tent' });
  await comeBack();
  await page.getByRole('button', { name: 'Alpine trip' }).waitFor();
  await expect.poll(() => count('Projects')).toBe('1');
  await page.getByRole('listitem').filter({ hasText: 'Pack the tent' }).waitFor();
});

test('an archive that cannot be read does not look empty, and stays as it was last seen', async () => {
  await page.route('**/api/memory-info', (route) => route.fulfill({ status: 500, json: {} }));
  const refused = page.waitForResponse('**/api/memory-info');
  await comeBack();
  await (await refused).finished();
  await expect.poll(() => count('Memories')).toBe('0');
  await page.reload();
  await page.getByRole('heading', { name: 'Recent Projects' }).waitFor();
  await expect.poll(() => count('Memories')).toBe('–');
  await page.unrouteAll({ behavior: 'wait' });
  await page.reload();
});

test('the checklist starts the tour, which one key leads through, and ticks it off at its end', async () => {
  const entry = page.getByRole('button', { name: 'Complete the System Setup tutorial' });
  await entry.getByLabel('Open').waitFor();
  await entry.click();
  const card = page.getByRole('dialog');
  await card.getByRole('button', { name: 'Next' }).focus();
  for (let step = 1; step <= 6; step++) {
    await card.getByText(`System Setup · ${step} / 6`).waitFor();
    await page.keyboard.press('Enter');
  }
  await page.getByRole('button', { name: 'Replay System Setup' }).waitFor();
  await entry.getByLabel('Done').waitFor();
});

test('the tour lights up what it talks about, also on a screen that loads slowly', async () => {
  await page.route('**/api/health/providers', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1000));
    await route.continue();
  });
  await page.getByRole('button', { name: 'Replay System Setup' }).click();
  const card = page.getByRole('dialog', { name: 'Connect a provider' });
  while (!(await card.isVisible())) await page.getByRole('button', { name: 'Next' }).click();
  await page.waitForFunction(() => {
    const target = document.querySelector('[data-tutorial="api-providers-cards"]')?.getBoundingClientRect();
    const lights = document.querySelectorAll('[aria-hidden]:empty');
    return [...lights].some((light) => light.getBoundingClientRect().top === (target?.top ?? 0) - 8);
  });
  await page.keyboard.press('Escape');
  await page.unrouteAll({ behavior: 'wait' });
});

test('whoever knows their way around puts the first steps away for good', async () => {
  await page.getByRole('button', { name: 'Home', exact: true }).click();
  await page.getByRole('button', { name: 'Put tutorials and onboarding away' }).click();
  await page.reload();
  await page.getByRole('button', { name: 'Show tutorials and onboarding' }).click();
  await page.getByRole('heading', { name: 'Guided Tutorials' }).waitFor();
});

test('a project that only a reload has opened again was not used', async () => {
  const readLastUse = async () => (await server.get('/projects/list')).body[0].lastOpenedAt;
  const projects = page.getByRole('heading', { name: 'Recent Projects' });
  await page.reload();
  await projects.waitFor();
  const lastUse = await readLastUse();
  await page.reload();
  await projects.waitFor();
  await page.waitForLoadState('networkidle');
  expect(await readLastUse()).toBe(lastUse);
  await page.getByRole('button', { name: 'Continue' }).click();
  await expect.poll(readLastUse).not.toBe(lastUse);
  await page.getByRole('button', { name: 'Home', exact: true }).click();
});

test("the assistant's panel covers nothing where the window has room for both, and the profile is a click away", async () => {
  const projects = page.getByRole('region', { name: 'Recent Projects' });
  const rightEdge = async () => {
    const box = await projects.boundingBox();
    return box!.x + box!.width;
  };
  await page.reload();
  await page.setViewportSize({ width: 1280, height: 800 });
  const wide = await rightEdge();
  await page.getByRole('button', { name: 'Chat with Lumora' }).click();
  const panel = page.getByRole('dialog', { name: 'Lumora global chat' });
  const { x } = (await panel.boundingBox())!;
  await expect.poll(rightEdge).toBeLessThan(x);
  await panel.press('Escape');
  await expect.poll(rightEdge).toBe(wide);

  await page.getByRole('button', { name: 'Your profile', exact: true }).click();
  await page.getByRole('heading', { name: 'Context Profile Generator' }).waitFor();
});
