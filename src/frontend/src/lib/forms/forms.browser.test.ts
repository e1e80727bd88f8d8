/*
 * Plays a user who edits a voyage in the forms part of the gallery page, in a real browser. Each
 * test gets a new page with the dialog already open, then enters something and leaves, reloads or
 * saves. What a save has sent is read from the page's own "Received:" line, so the tests see the
 * same changes that the form hands over.
 */
import type { Page } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { openPage } from '#desktop/testing/browser.js';
import { servePage } from '#desktop/testing/serve-page.js';

const address = await servePage('src/frontend/src/lib/ui/testing/gallery-page.tsx');

/**
 * Set anew before each test. The locators below are functions for that reason: they look at the
 * page of the running test, while a locator made here would have none yet.
 */
let page: Page;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const question = () => page.getByRole('dialog', { name: 'Discard what you entered?' });
const form = () => page.getByRole('dialog', { name: 'Edit the voyage' });
/**
 * The ten characters cut off are "Received:" and the one after it; what remains is parsed as JSON.
 */
const received = async () => JSON.parse((await page.getByText('Received:').innerText()).slice(10));

beforeEach(async () => {
  page = await openPage();
  await page.goto(`${address}?part=forms`);
  await button('Edit the voyage').click();
});

test.each(['Escape', 'a press beside it', 'Cancel'])('%s loses nothing without a question', async (way) => {
  const leave = async () => {
    if (way === 'Escape') await page.keyboard.press('Escape');
    else if (way === 'Cancel') await button('Cancel').click();
    else await page.mouse.click(5, 500);
  };
  await field('Log').fill('Stormy.');
  await leave();
  await question().getByRole('button', { name: 'Keep it' }).click();
  await question().waitFor({ state: 'detached' });
  await expect.poll(() => field('Log').inputValue()).toBe('Stormy.');

  await leave();
  await question().getByRole('button', { name: 'Discard' }).click();
  await form().waitFor({ state: 'detached' });
  // The discarded text must not come back. The form now holds no change, so the same way out
  // closes it without a question; a question would leave the form open and let the last wait fail.
  await button('Edit the voyage').click();
  await expect.poll(() => field('Log').inputValue()).toBe('Left at dawn.\nCalm sea.');
  await leave();
  await form().waitFor({ state: 'detached' });
});

test('what was entered outlives the screen and the window, but a secret does not reach the disk', async () => {
  await field('Log').fill('Stormy.');
  await field('Password of the harbour').fill('mizzen');
  // Clicked by script because the open dialog covers the page. Choosing another part removes the
  // form's component, while the begun form stays in memory with its password.
  await page.evaluate(() => (document.querySelector('input[type=radio]') as HTMLInputElement).click());
  await form().waitFor({ state: 'detached' });
  await page.getByText('Forms', { exact: true }).click();
  await button('Edit the voyage').click();
  await expect.poll(() => field('Log').inputValue()).toBe('Stormy.');
  await expect.poll(() => field('Password of the harbour').inputValue()).toBe('mizzen');

  // Listens before the reload, which cannot finish until the browser's question is answered. That
  // question comes because `withSecrets` still names this form; awaiting it afterwards proves that
  // it was asked.
  const leaving = page.waitForEvent('dialog').then((dialog) => dialog.accept());
  await page.reload();
  await leaving;
  await button('Edit the voyage').click();
  await page.getByText('What you entered before is still here.').waitFor();
  await expect.poll(() => field('Log').inputValue()).toBe('Stormy.');
  // `keepForm` leaves secret fields out of what it keeps, so after the reload the log is back and
  // the password is empty.
  await expect.poll(() => field('Password of the harbour').inputValue()).toBe('');
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain('mizzen');
  await button('Begin anew').click();
  await expect.poll(() => field('Log').inputValue()).toContain('dawn');
});

test('a save sends changes only, and stays open with what was refused', async () => {
  await field('Port').fill('Nowhere');
  await button('Save').click();
  await page.getByText('The voyage was not saved: No ferry goes there').waitFor();
  // The record below holds `crew` alone: neither the refused "Nowhere" nor "Alba" is in it, as a
  // port that is back at its stored value is no change.
  await field('Port').fill('Alba');
  await field('Crew').fill('Mia');
  await button('Save').click();
  await form().waitFor({ state: 'detached' });
  await expect.poll(() => received()).toEqual([{ crew: ['Ines', 'Mia'] }]);
});

test('what another window saves meanwhile is merged, and the same line is not replaced unseen', async () => {
  await field('Log').fill('Left late.\nCalm sea.\nSeals!');
  await field('Crew').fill('Mia');
  // The dialog covers the buttons that play the other window.
  const press = (name: string) => page.getByText(name).dispatchEvent('click');
  await press('Another window adds Otto');
  await press('Another window writes the log');
  // The user has not touched this field, so it follows the other window. Waiting for it also makes
  // sure that news from there has reached the form before the save.
  await expect.poll(() => field('Port').inputValue()).toBe('Corran');
  await button('Save').click();
  // Both sides changed the first line, "Left at dawn.": here to "Left late.", there to "Left at
  // noon.". Only the user can decide that. Otto and Mia are both added to the crew, which needs no
  // question.
  const replacing = page.getByRole('dialog', { name: 'Replace what was written elsewhere?' });
  await replacing.getByText('Left at noon.').waitFor();
  await replacing.getByRole('button', { name: 'Replace' }).click();
  await form().waitFor({ state: 'detached' });
  await expect
    .poll(() => received())
    .toEqual([{ log: 'Left late.\nCalm sea.\nSeals!', crew: ['Ines', 'Otto', 'Mia'] }]);
});
