import { expect, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';

const server = await startTestServer();
await server.post('/projects/create', { projectName: 'Alpine trip' });
const page = await openInterface({ shell: server.host.shell, url: server.url });
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a project that cannot be created costs nothing of what is on the screen', async () => {
  await button('Settings').click();
  const profession = page.getByLabel('Profession');
  await profession.fill('Luthier');
  await page.evaluate(() => window.dispatchEvent(new Event('kestrelbay:new-project')));
  await page.getByPlaceholder('Enter project name...').fill('Alpine trip');
  await page.keyboard.press('Enter');
  await page.getByText('Error creating project: ').waitFor();
  expect(await profession.inputValue()).toBe('Luthier');
});

test('one question may lead to the next', async () => {
  await page.evaluate(() => {
    const ask = (message: string, onConfirm?: () => void) =>
      window.dispatchEvent(new CustomEvent('kestrelbay:confirm', { detail: { message, onConfirm } }));
    ask('Delete the trip?', () => ask('And its photos?'));
  });
  await button('Delete').click();
  await page.getByText('And its photos?').waitFor();
  await button('Cancel').click();
});

test('projects that cannot be read do not pass for lost', async () => {
  await page.route('**/api/projects/list', (route) => route.abort());
  await page.reload();
  await button('Workspace').click();
  await page.getByRole('menuitem', { name: 'Flows' }).click();
  await page.getByText("Your projects could not be loaded. Kestrelbay's server does not answer").waitFor();
  await page.unrouteAll();
  await button('Try again').click();
  await page.locator('.react-flow').waitFor();
});
