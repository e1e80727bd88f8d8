/*
 * Runs 120 pseudo-random steps against the notebook to see whether any written word gets lost.
 * Typing in the browser, writes straight to the server, reloads, slow answers and failing writes
 * are mixed, and every word is noted with the page it belongs to. Afterwards the disturbances
 * stop, the screen is loaded again and its pages are opened so that pending work can be sent. Then
 * the stored pages are compared with the noted words. The result is printed as a list of lost
 * words, beside a log of the steps.
 */
import type { Page, Route } from 'playwright-core';
import { beforeEach, expect, test } from 'vitest';
import { startTestServer } from '../../../../desktop/server/test-server.js';
import { openPage } from '../../../../desktop/testing/browser.js';
import { servePage } from '../../../../desktop/testing/serve-page.js';
import type { NotebookTree } from '../../../shared/notebook.js';

const address = await servePage('src/frontend/src/app/testing/view-page.tsx');
const server = await startTestServer();
const { id: profileId } = (await server.get('/active-profile')).body;
const IMAGE =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

let page: Page;
/**
 * Upper bound in milliseconds of the random delay before an answer. The route handler reads this
 * and `fails` anew for each request, so a change made during the test holds from the next request
 * on.
 */
let slow = 150;
let fails = false;
const button = (name: string) => page.getByRole('button', { name, exact: true });
const row = (name: string) => page.getByRole('treeitem', { name, exact: true });
const text = () => page.getByRole('textbox', { name: 'Page', exact: true });
const title = () => page.getByLabel('Page title');

const createPage = async (place: object, title: string, content = '') =>
  (await server.post('/notebook/pages', { profileId, ...place, title, content })).body.id as string;
const read = async (id: string) => (await server.get(`/notebook/pages/${id}?profileId=${profileId}`)).body;
const readTree = async (): Promise<NotebookTree> =>
  (await server.get(`/notebook/tree?profileId=${profileId}`)).body;
/**
 * The function runs inside the browser page and cannot see variables of the test, so name and
 * detail are handed over as an argument.
 */
const raise = (name: string, detail: object) =>
  page.evaluate(
    ([name, detail]) => void window.dispatchEvent(new CustomEvent(name as string, { detail })),
    [`kestrelbay:${name}`, detail],
  );

async function openNotebook(): Promise<void> {
  page ??= await openPage();
  page.setDefaultTimeout(6000);
  page.on('console', (m) => console.log('C', m.text().slice(0, 600)));
  page.on('pageerror', (e) => console.log('E', e.stack?.slice(0, 900))); // DEBUG
  await page.route('**/api/**', async (route) => {
    const request = route.request();
    await new Promise((r) => setTimeout(r, Math.random() * slow));
    // A failing write is answered here and never reaches the server, so nothing of it is stored.
    // Reads are spared, and about three in ten writes fail while `fails` is on.
    if (fails && request.method() !== 'GET' && Math.random() < 0.3) return route.fulfill({ status: 500 });
    const { pathname, search } = new URL(request.url());
    const answer = await server.request(pathname + search, {
      method: request.method(),
      headers: { 'content-type': request.headers()['content-type'] ?? '' },
      body: request.postData() ?? undefined,
    });
    await route.fulfill({
      status: answer.status,
      contentType: answer.headers.get('content-type') ?? '',
      body: Buffer.from(await answer.arrayBuffer()),
    });
  });
  await page.goto(`${address}?view=notebook`);
}

test('stress', async () => {
  // The same SEED gives the same row of random numbers. Delays and failures come from Math.random,
  // so two runs with one seed can still differ in timing.
  let seed = Number(process.env.SEED ?? 1);
  // Steps the seed and returns a whole number from 0 to n - 1. With seed 1 the next seed is
  // 1103527590, divided by 65536 that gives 16838, and rnd(12) returns 2.
  const rnd = (n: number) => {
    seed = (seed * 1103515245 + 12345) % 2147483648;
    return Math.floor(seed / 65536) % n;
  };
  const ids: string[] = [];
  const folder = 'F0';
  // The index in `ids` is also the number in the title, P0 to P3, which lets later steps go from
  // one to the other.
  for (let i = 0; i < 4; i++) ids.push(await createPage({ domain: folder }, `P${i}`, `<p>start</p>`));
  await openNotebook();
  // Must follow openNotebook, which sets a shorter limit; delayed and failing answers need more
  // time.
  page.setDefaultTimeout(15000);
  await row(folder).click();
  await page.getByRole('treeitem', { name: /^P0/ }).first().waitFor();
  // Pairs of a word and the page title prefix under which it must be found in the end.
  const words: [string, string][] = [];
  const log: string[] = [];
  let count = 0;
  const isOpen = () => text().isVisible();
  try {
    for (let step = 0; step < 120; step++) {
      const action = rnd(12);
      // With no page open, actions 0 to 3 fall through to the next branch and open one instead.
      if (action < 4 && (await isOpen())) {
        const owner = (await title().inputValue()).slice(0, 2);
        // The closing x keeps one word from being found within another: w1x is not part of w12x,
        // while w1 would be.
        const word = `w${count++}x`;
        await text()
          .click({ force: true, timeout: 3000 })
          .catch(() => {});
        const active = await page.evaluate(`document.activeElement?.classList.contains('ProseMirror')`);
        const now = (await title().inputValue()).slice(0, 2);
        // The click may have missed, or another page may have come up meanwhile. Typing then would
        // put the word in an unknown place, so the step is dropped before the word is noted.
        if (!active || now !== owner) {
          log.push('skip');
          continue;
        }
        await page.keyboard.press(rnd(2) ? 'Control+End' : 'Control+Home');
        await page.keyboard.type(` ${word} `);
        const after = (await title().inputValue()).slice(0, 2);
        // If the page changed during the typing, either one may hold the word. The note then reads
        // like "P1|P2", and the final check accepts both.
        words.push([word, after === owner ? owner : `${owner}|${after}`]);
        log.push(`type ${word} in ${owner}`);
      } else if (action < 7) {
        const i = rnd(4);
        log.push(`open P${i}`);
        await page
          .getByRole('treeitem', { name: new RegExp(`^P${i}`) })
          .first()
          .click();
      } else if (action === 7) {
        const i = rnd(4);
        const word = `a${count++}x`;
        const { content } = await read(ids[i]!);
        // Either adds a paragraph at the end or writes into the first one: `<p>start</p>` becomes
        // `<p>start a0x</p>`.
        const next = rnd(2) ? `${content}<p>${word}</p>` : content.replace('</p>', ` ${word}</p>`);
        // Goes to the server directly and not through the browser's route, so it meets neither the
        // delay nor the made-up failures.
        const { status } = await server.put(`/notebook/pages/${ids[i]}`, { profileId, content: next });
        log.push(`assistant ${word} in P${i} ${status}`);
        words.push([word, `P${i}`]);
        // Two times in three the screen is told of the change; otherwise the stored page differs
        // without any event.
        if (rnd(3)) await raise('lumora-updated-page', { pageId: ids[i], summary: '' });
      } else if (action === 8) {
        await page.waitForTimeout(rnd(1500));
      } else if (action === 9) {
        fails = !fails;
        log.push(`fails ${fails}`);
      } else if (action === 10 && rnd(2)) {
        log.push('reload');
        await page.reload();
        await page.evaluate('0');
        await row(folder).waitFor();
        await row(folder).click();
        await page.getByRole('treeitem', { name: /^P0/ }).first().waitFor();
      }
    }
    // From here on requests pass without failure or added delay, and the wait gives outstanding
    // saves time to go through.
    fails = false;
    slow = 0;
    await page.waitForTimeout(8000);
    // next start sends the rest
    await page.goto(`${address}?view=notebook`);
    await row(folder).waitFor();
    await row(folder).click();
    // Lists what the browser's storage still holds under names that begin with "notebook:", or
    // null if there is nothing.
    const storage = async () => JSON.stringify(await page.context().storageState()).match(/notebook:[^"]+/g);
    for (const id of ids) {
      /* open each */
      const i = ids.indexOf(id);
      await page
        .getByRole('treeitem', { name: new RegExp(`^P${i}`) })
        .first()
        .click();
      await page.waitForTimeout(800);
    }
    await page.waitForTimeout(3000);
    console.log('left', await storage());
  } finally {
    // Printed even when a step throws, since the log is what tells how the run got there.
    console.log('LOG', log.join('; '));
  }
  const rows = (await server.get(`/notebook/pages?profileId=${profileId}`)).body;
  const pages = await Promise.all(rows.map(({ id }: { id: string }) => read(id)));
  console.log('PAGES', pages.length, pages.map((p) => p.title).join(', '));
  // A word counts as lost when no page both contains it and has a title prefix that is in the
  // word's note. A word that ended up in the wrong page is therefore lost too.
  const lost = words.filter(
    ([word, owner]) => !pages.some((p) => p.content.includes(word) && owner.includes(p.title.slice(0, 2))),
  );
  console.log('LOST', JSON.stringify(lost), 'of', words.length);
  // Names the pages that do hold a lost word, which tells one that strayed from one that is gone:
  // the list is empty for the latter.
  for (const [word] of lost)
    console.log(
      word,
      pages.filter((p) => p.content.includes(word)).map((p) => p.title),
    );
}, 400000);
