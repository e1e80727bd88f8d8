/*
 * Runs the interface in a browser against a test server, to check the question that a tool call
 * puts to the user. A call made through useTool stays pending until its question is answered, so
 * the test keeps the promises, acts in the dialog and only then awaits the results.
 */
import { setTimeout as delay } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openInterface } from '../../../../desktop/testing/browser.js';

const { host, url, post } = await startTestServer();
// Without one the window begins with the first steps.
await post('/projects/create', { projectName: 'Alpine trip' });

/** As a model would, from anywhere. */
async function useTool(toolName: string, toolArgs: object) {
  return (await post('/tools/execute', { toolName, toolArgs })).body.result;
}
const answerInterview = (id: string, text: string) =>
  useTool('profile-guided-apply', { answers: [{ id, text }] });

test('the user reads in full what a model wants, and no stray key or press answers for them', async () => {
  const page = await openInterface({ shell: host.shell, url });
  await page.setViewportSize({ width: 900, height: 500 });
  await page.getByRole('heading', { name: /^Welcome/ }).waitFor();
  const dialog = page.getByRole('dialog');
  const long = answerInterview('values', `${'Honesty before everything.\n'.repeat(200)}And no cats.`);
  const message = dialog.getByText('And no cats.');
  await message.waitFor();
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  const unread = await message.evaluate((text) => {
    text.scrollTo(0, text.scrollHeight);
    return text.scrollHeight - text.scrollTop - text.clientHeight;
  });
  // Nothing may be left below the end of the scrolled text; under 2 pixels is allowed for
  // rounding.
  expect(unread).toBeLessThan(2);

  // Both calls wait behind the long text: Eve's question follows the first no, and Ann's follows
  // Eve's.
  const names = [answerInterview('name', 'Eve'), answerInterview('name', 'Ann')];
  await dialog.getByRole('button', { name: 'No' }).click();
  expect(await long).toEqual({ error: expect.stringContaining('said no') });

  const yes = dialog.getByRole('button', { name: 'Put it in' });
  // A trial click waits until the button can be pressed but does not press it, so its position is
  // settled before it is measured.
  await yes.click({ trial: true });
  const { x, y } = (await yes.boundingBox())!;
  // Whoever presses twice has read one question only.
  await page.mouse.click(x + 5, y + 5);
  await delay(200);
  // Ann's question has to survive this press, or the no below would find nothing to refuse.
  await page.mouse.click(x + 5, y + 5);
  expect(await names[0]).toMatchObject({ success: true });
  await dialog.getByRole('button', { name: 'No' }).click();
  expect(await names[1]).toEqual({ error: expect.stringContaining('said no') });
  await expect.poll(() => dialog.count()).toBe(0);
});
