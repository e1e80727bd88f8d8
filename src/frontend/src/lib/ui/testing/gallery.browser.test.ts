import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { openPage } from '#desktop/testing/browser.js';
import { servePage } from '#desktop/testing/serve-page.js';

const address = await servePage('src/frontend/src/lib/ui/testing/gallery-page.tsx');

async function openPart(part: string): Promise<Page> {
  const page = await openPage();
  await page.goto(`${address}?part=${part}`);
  return page;
}

/** Presses keys one after another: "ArrowDown*3 Enter". */
async function press(page: Page, keys: string): Promise<void> {
  for (const key of keys.split(' ')) {
    const [name, times = '1'] = key.split('*');
    for (let time = 0; time < Number(times); time++) await page.keyboard.press(name!);
  }
}

/** The row that the keys stand on, by its beginning. */
function cursorOf(page: Page): Promise<string | undefined> {
  return page.evaluate(() => {
    const row = document.activeElement?.getAttribute('aria-activedescendant');
    return row ? document.getElementById(row)?.textContent?.split(/[ .]/)[0] : undefined;
  });
}

test('ten thousand items are searched, read, ticked and deleted without a mouse', async () => {
  const page = await openPart('list');
  const detail = page.getByRole('article').getByRole('heading');
  await page.getByRole('searchbox').focus();
  await press(page, 'ArrowDown ArrowDown*3');
  await detail.getByText('4. Packing list').waitFor();
  await press(page, 'Space ArrowDown*2 Shift+Space');
  await page.getByText('3 selected').waitFor();

  await press(page, 'End Delete');
  await page.getByRole('radio', { name: 'All 9,999' }).waitFor();
  await expect.poll(() => cursorOf(page)).toBe('9999');
  await press(page, 'Shift+F10 ArrowDown Enter');
  await page.getByRole('radio', { name: 'All 9,998' }).waitFor();
  await expect.poll(() => cursorOf(page)).toBe('9998');

  await page.getByRole('searchbox').fill('packing');
  await press(page, 'ArrowDown');
  await expect.poll(() => cursorOf(page)).toBe('4');
  await press(page, 'ArrowUp Escape');
  await expect.poll(() => page.getByRole('searchbox').inputValue()).toBe('');
  await page.getByRole('radio', { name: /^All/ }).focus();
  await press(page, 'ArrowRight*2');
  await expect.poll(() => page.getByRole('row').first().textContent()).toMatch(/^2\./);
});

test('the list keeps its place, be it behind the detail in a narrow window or left for another screen', async () => {
  const page = await openPart('list');
  await page.setViewportSize({ width: 600, height: 700 });
  await page.getByRole('separator').waitFor({ state: 'hidden' });
  await page.getByRole('grid').focus();
  await press(page, 'PageDown*3');
  // The row is drawn once the list has moved there.
  await expect.poll(() => cursorOf(page)).toBeTruthy();
  const place = await cursorOf(page);
  await press(page, 'Enter');
  await page.getByRole('article').waitFor();
  await page.getByRole('grid').waitFor({ state: 'hidden' });
  await press(page, 'Tab Enter');
  await page.getByRole('grid').waitFor();
  await expect.poll(() => cursorOf(page)).toBe(place);

  await page.getByText('Smaller pieces').click();
  await page.getByText('List beside detail').click();
  await page.getByRole('grid').focus();
  await expect.poll(() => cursorOf(page)).toBe(place);
  await expect.poll(() => page.getByRole('row', { name: `${place}.` }).isVisible()).toBe(true);
});

test('what is typed while an entry is added is the next one, and a refused entry comes back', async () => {
  const page = await openPart('rows');
  const field = page.getByPlaceholder('Add a new plan…');
  await field.fill('Mend the sail');
  await press(page, 'Enter P a i n t Enter O a r s');
  for (const entry of ['Mend the sail', 'Paint']) await page.getByText(entry, { exact: true }).waitFor();
  await expect.poll(() => field.inputValue()).toBe('Oars');
  await field.fill('Go');
  await press(page, 'Enter');
  await page.getByText('This is too short for a plan.').waitFor();
  await expect.poll(() => field.inputValue()).toBe('Go');
});

test('keywords that have no room any more are named', async () => {
  const page = await openPart('fields');
  await page.getByLabel('Keywords').fill('pilots, buoys, my children, my address');
  await page.keyboard.press('Enter');
  await page.getByText('Left out: 2, from “my children, my address” on').waitFor();
});

test('a word that is being composed keeps its keys, and its digits and commas are understood', async () => {
  const page = await openPart('fields');
  const keyboard = await page.context().newCDPSession(page);
  const compose = (text: string) =>
    keyboard.send('Input.imeSetComposition', {
      text,
      selectionStart: text.length,
      selectionEnd: text.length,
    });
  const year = page.getByLabel('Year', { exact: true });
  await year.fill('');
  await compose('２０２７');
  await keyboard.send('Input.insertText', { text: '２０２７' });
  await expect.poll(() => year.inputValue()).toBe('2027');
  await page.getByLabel('Keywords').focus();
  await compose('京都、奈良');
  await keyboard.send('Input.insertText', { text: '京都、奈良' });
  await page.getByRole('button', { name: 'Remove 奈良' }).waitFor();

  await page.getByText('Rows', { exact: true }).click();
  const plan = page.getByRole('listitem').filter({ hasText: '给妈妈打电话' });
  await plan.getByRole('button', { name: 'Edit' }).focus();
  await press(page, 'Enter End');
  await compose('にほん');
  await press(page, 'Escape');
  await keyboard.send('Input.insertText', { text: '日本' });
  await press(page, 'Enter');
  // The keyboard goes on from the row.
  await page.getByText('给妈妈打电话日本').waitFor();
  await press(page, 'Tab Enter');
  await page.getByRole('listitem').filter({ hasText: '给妈妈打电话日本' }).getByLabel('Done').waitFor();
});

test('a tab stays as the user has left it', async () => {
  const page = await openPart('pieces');
  await page.getByRole('button', { name: 'Show more' }).click();
  await page.getByRole('tab', { name: 'Decisions' }).click();
  await page.getByRole('button', { name: 'Show less' }).waitFor({ state: 'hidden' });
  await page.getByRole('tab', { name: 'Journal' }).click();
  await page.getByRole('button', { name: 'Show less' }).waitFor();
});

test('a long list that shows its beginning is searched as a whole', async () => {
  const page = await openPart('rows');
  const berths = page.getByRole('list', { name: 'Berths' }).getByRole('listitem');
  expect(await berths.count()).toBe(10);
  await page.getByLabel('Search berths').fill('zurich quay');
  await page.getByText('1 of 25', { exact: true }).waitFor();
  expect(await berths.allTextContents()).toEqual(['The quay at Zürich']);
});

test('a tree opens, renames and adds by keys, and keeps a name that was refused', async () => {
  const page = await openPart('tree');
  await page.getByRole('tree').focus();
  await press(page, 'ArrowRight ArrowRight ArrowRight F2');
  await page.keyboard.type('Packing list');
  await press(page, 'Enter');
  await page.getByText('"Packing list" exists already.').waitFor();
  await press(page, 'Control+a');
  await page.keyboard.type('Tides');
  await press(page, 'Enter');
  await expect.poll(() => cursorOf(page)).toBe('Tides');

  await press(page, 'ArrowLeft ArrowLeft');
  await expect.poll(() => page.getByRole('treeitem', { name: 'Tides' }).count()).toBe(0);
  await press(page, 'Tab Enter');
  await page.keyboard.type('Seals');
  await press(page, 'Enter');
  await expect.poll(() => cursorOf(page)).toBe('Seals');
});

test('the line between two panes moves by keys, and stays where it was put', async () => {
  const page = await openPart('tree');
  const width = async () => (await page.getByRole('tree').boundingBox())!.width;
  const atFirst = await width();
  await page.getByRole('separator').focus();
  await press(page, 'ArrowRight*3');
  await expect.poll(() => width()).toBeGreaterThan(atFirst);
  const wider = await width();
  await page.reload();
  await expect.poll(() => width()).toBe(wider);
  await page.getByRole('separator').focus();
  await press(page, 'Enter');
  await expect.poll(() => width()).toBe(atFirst);
});

test('a question waits for what it is about, and gives the keyboard back to whoever asked', async () => {
  const page = await openPart('questions');
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  const reach = (name: string) => button(name).and(page.locator(':focus')).waitFor();
  // The steps below take the keyboard first.
  await page.getByLabel('Name').and(page.locator(':focus')).waitFor();
  await button('Delete slowly').focus();
  await press(page, 'Enter');
  await reach('Cancel');
  await press(page, 'Tab Enter');
  await page.getByText('The page is being saved. Try again in a moment.').waitFor();
  await press(page, 'Enter');
  await page.getByText('Agreed').waitFor();
  await reach('Delete slowly');

  await button('More').focus();
  await press(page, 'Enter Enter');
  await reach('Cancel');
  await press(page, 'Escape');
  await page.getByText('Declined').waitFor();
  await reach('More');
});

test('the keyboard stays with a button that is busy, goes on where a row vanishes, and takes back by Ctrl+Z', async () => {
  const page = await openPart('attempts');
  const send = page.getByRole('button', { name: 'Send to Alba' });
  await send.focus();
  await press(page, 'Enter Enter');
  await page.getByText('Arrived: Alba').waitFor();
  await expect.poll(() => page.getByText('Alba, Alba').count()).toBe(0);
  await send.and(page.locator(':focus')).waitFor();

  await page.getByText('Rows', { exact: true }).click();
  await page.getByRole('radio', { name: 'Open' }).check({ force: true });
  const rows = page.getByRole('list', { name: 'Plans' }).getByRole('listitem');
  const [first = '', second = ''] = await rows.allInnerTexts();
  await rows.first().getByRole('button', { name: 'Mark done' }).focus();
  await press(page, 'Enter');
  await expect.poll(() => page.locator(':focus').innerText()).toBe(second);
  await press(page, 'Control+z');
  await expect.poll(() => rows.first().innerText()).toBe(first);
});

test('a message never lies over a button', async () => {
  const page = await openPart('rows');
  await page.evaluate(() => {
    const button = '<button style="position: fixed; right: 40px; bottom: 90px">Set sail</button>';
    document.body.insertAdjacentHTML('beforeend', button);
    window.shortestMessageMs = 3_600_000;
  });
  await page.getByRole('button', { name: 'Mark done' }).first().click();
  const message = page.locator('[data-toast]');
  await message.waitFor();
  await page.getByRole('button', { name: 'Set sail' }).click();
  expect(await message.count()).toBe(1);
  // Nor over a text that is being written, though it may have to cover some buttons then.
  await page.evaluate(() => {
    const text = '<textarea style="position: fixed; inset: auto 0 80px; height: 90px"></textarea>';
    const buttons =
      '<p style="position: fixed; top: 130px; left: 50%"><button>Reef</button> <button>Row</button></p>';
    document.body.insertAdjacentHTML('beforeend', text + buttons);
  });
  const text = page.locator('textarea').last();
  const textTop = (await text.boundingBox())!.y;
  const isAbove = async () => (await message.boundingBox())!.y < textTop;
  await expect.poll(isAbove).toBe(false);
  await text.focus();
  await expect.poll(isAbove).toBe(true);
});

test('a row is busy on its own, and a failure is told in the dialog, or beside the screen once that is closed', async () => {
  const page = await openPart('attempts');
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('Send to Alba').dblclick({ force: true });
  await button('Send to Corran').click();
  await page.getByText('Arrived: Alba, Corran').waitFor();

  await button('Write a letter').click();
  await button('Send').click();
  await page.getByRole('dialog').getByText('No ferry goes there.').waitFor();
  await button('Send').click();
  await press(page, 'Escape');
  await page.getByText('The letter was not sent: No ferry goes there.').waitFor();
});

test('in high contrast one sees what is chosen, and where the keyboard is in a menu', async () => {
  const page = await openPart('list');
  await page.emulateMedia({ forcedColors: 'active' });
  const groundOf = async (choice: string) => {
    const { x, y, height } = (await page.getByText(choice, { exact: true }).boundingBox())!;
    const clip = { x: x + 4, y: y + height / 2, width: 2, height: 2 };
    return (await page.screenshot({ clip, animations: 'disabled' })).toString('base64');
  };
  expect(await groundOf('List beside detail')).not.toBe(await groundOf('Smaller pieces'));

  await page.getByRole('grid').focus();
  await press(page, 'Shift+F10 ArrowDown');
  const menu = page.getByRole('menu');
  const before = await menu.screenshot({ animations: 'disabled' });
  await press(page, 'ArrowDown');
  expect(before.equals(await menu.screenshot({ animations: 'disabled' }))).toBe(false);
});
