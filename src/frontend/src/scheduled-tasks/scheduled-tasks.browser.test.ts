/*
 * Drives the real interface in a browser against a test server, from the first task to its
 * deletion. Server and page are opened once and shared, and the tests build on each other: the
 * second needs the armed task that the first leaves behind, and the third needs the empty list
 * after the second has deleted it. They therefore have to run in the order in which they stand.
 * Checks of changing state are polled, because the page catches up with the server after a delay.
 */
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const page = await openInterface({ shell: server.host.shell, url: server.url });
await page.getByRole('button', { name: 'Tasks', exact: true }).click();
await page.getByRole('menuitem', { name: 'Scheduled' }).click();

/**
 * A locator is resolved anew at each use, so it can be set up before any task exists. There is one
 * task at a time in these tests, which makes the first item the right one.
 */
const task = page.getByRole('list', { name: 'Scheduled tasks' }).getByRole('listitem').first();
const dialog = page.getByRole('dialog');

test('a task is written, allowed, run and read', async () => {
  await page.getByText('No scheduled tasks yet.').waitFor();
  // With an empty list this button opens the editor itself, without the dialog that asks for a
  // description first.
  await page.getByRole('button', { name: 'New Task' }).click();
  await dialog.getByText('Daily at 06:00').waitFor();
  const save = dialog.getByRole('button', { name: 'Save' });
  // The default schedule is valid, so it is the missing name that holds Save back.
  await expect.poll(() => save.isDisabled()).toBe(true);
  await dialog.getByLabel('Name').fill('Fridge');
  // Six fields where five are expected. The name is filled by now, so Save being disabled below is
  // due to the schedule alone.
  await dialog.getByLabel('Cron expression').fill('0 6 * * * *');
  await dialog.getByText(/got 6$/).waitFor();
  await expect.poll(() => save.isDisabled()).toBe(true);
  await dialog.getByRole('button', { name: 'Every 15 minutes' }).click();
  // The first match is the preset button, the second the description of the schedule below the
  // text field.
  await dialog.getByText('Every 15 minutes').nth(1).waitFor();
  // A schedule of every 15 minutes has no time of day to keep, so picking Mondays brings in the
  // default of 08:00.
  await dialog.getByRole('combobox', { name: 'Days' }).click();
  await page.getByRole('option', { name: 'Mondays', exact: true }).click();
  await dialog.getByText('Mondays at 08:00').waitFor();
  await dialog.getByLabel(/^Code/).fill("kestrelbay.log('Hello'); return { tempF: 62 };");
  await dialog.getByLabel(/Expose output/).check();
  await save.click();
  await dialog.waitFor({ state: 'detached' });

  // The label of the box changes with its state, from "not armed" to another text, so this locator
  // fits only before the click.
  await task.getByRole('checkbox', { name: 'not armed' }).check();
  await task.getByText('armed (execution off)').waitFor();
  const run = task.getByRole('button', { name: 'Run' });
  await expect.poll(() => run.isDisabled()).toBe(true);

  const turnOn = page.getByRole('button', { name: 'I understand — turn execution on' });
  await turnOn.click();
  // Cancelling must leave the switch alone, which is asked of the server and not just read from
  // the page.
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  expect((await server.get('/scheduled-tasks-execution')).body).toEqual({ enabled: false });
  await turnOn.click();
  await dialog.getByRole('button', { name: 'Turn execution on' }).click();
  await page.getByText('Scheduled task execution is ON.').waitFor();

  await run.click();
  await task.getByText('last run ok').waitFor();
  // The name opens it as well as the arrow. The newest result is in sight at once.
  const { x, y } = (await task.getByRole('heading', { name: 'Fridge' }).boundingBox())!;
  // The click goes to a point on the screen, because the toggle button's area lies over the
  // heading. A click on the heading's own locator would wait for the heading to receive it.
  await page.mouse.click(x + 5, y + 5);
  await task.getByText('(manual)').waitFor();
  await task.getByText('"tempF": 62').waitFor();
  await task.getByText('Logs (1)').click();
  await task.getByText('[log] Hello').waitFor();

  // The file holds what the last run has written, and of the one before its text is left.
  await run.click();
  await task.getByText('(manual)').nth(1).waitFor();
  // The space is optional so that the pattern fits the indented file of the newer run as well as a
  // text kept without indentation.
  await expect.poll(() => task.getByText(/"tempF": ?62/).count()).toBe(2);

  // Why it failed stands on the task itself.
  await task.getByRole('button', { name: 'Toggle details' }).click();
  const { body } = await server.get('/scheduled-tasks');
  // The code is replaced through the server, past the editor; the next run has to use it without
  // the page having saved anything.
  await server.patch(`/scheduled-tasks/${body.tasks[0].id}`, {
    code: "throw new Error('The door is open');",
  });
  await run.click();
  await task.getByText('The door is open').waitFor();
});

test('what went wrong stays in sight until something goes well', async () => {
  // Only the PATCH is answered with a failure; other requests to a single task pass through to the
  // server.
  await page.route('**/api/scheduled-tasks/*', (route) =>
    route.request().method() === 'PATCH'
      ? route.fulfill({ status: 500, json: { error: 'The disk is full' } })
      : route.continue(),
  );
  // A plain click, since `uncheck` would itself fail when the box stays checked, which is just
  // what is expected here. The name matches as part of a text, so it would fit "not armed" too;
  // the state is therefore polled separately.
  await task.getByRole('checkbox', { name: 'armed' }).click();
  await page.getByText('Error: The task was not switched off: The disk is full').waitFor();
  // It is armed still.
  await expect.poll(() => task.getByRole('checkbox', { name: 'armed' }).isChecked()).toBe(true);
  await page.unrouteAll();
  await task.getByRole('button', { name: 'More for Fridge' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await dialog.getByRole('button', { name: 'Delete' }).click();
  await page.getByText('No scheduled tasks yet.').waitFor();
  // The successful deletion has to take the old failure off the screen.
  await expect.poll(() => page.getByText('The disk is full').count()).toBe(0);
});

// The wish field is on the page because the test before has left the list empty.
test('a wish for a task is handed to Lumora, and waits where nobody can answer', async () => {
  await page.getByLabel('What should happen, and when?').fill('Water the beds on Mondays');
  await page.getByRole('button', { name: 'Ask Lumora to build one' }).click();
  const message = page.getByRole('textbox', { name: 'Message to Lumora' });
  await expect
    .poll(() => message.inputValue())
    .toBe('Write a scheduled task for me: Water the beds on Mondays');
});
