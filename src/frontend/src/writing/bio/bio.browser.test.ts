/*
 * Tests the bio screen in a real browser. Most tests run it over a small fake of the bio routes,
 * which keeps its bios in a map and holds rewrites until the test lets them go, so that the order
 * of events is certain. The last test uses the real test server with a fake model provider, since
 * merging drafts and recording the history happen on the server. Expectations on stored bios are
 * mostly polled, because saving goes on after the typing.
 */
import type { Route } from 'playwright-core';
import { expect, test } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface, openPage } from '#desktop/testing/browser.js';
import { startFakeProvider } from '#desktop/testing/fake-provider.js';
import { servePage } from '#desktop/testing/serve-page.js';
import type { BioRecord } from '#shared/profile/bios.js';

const address = await servePage('src/frontend/src/app/testing/view-page.tsx');

/**
 * An empty title makes the screen name the bio after its preset, which is why tests look for
 * "About Page". `more` is spread last and so wins over these values.
 */
const newBio = (id: string, more: Partial<BioRecord> = {}): BioRecord => ({
  id,
  title: '',
  preset: 'about-page',
  perspective: 'first-person',
  directive: '',
  sources: {
    wayfold: true,
    lumoraIdentity: true,
    keystones: true,
    timeline: true,
    projects: false,
    notebook: false,
  },
  draft: '',
  targetWords: null,
  createdAt: '2026-05-01T10:00:00.000Z',
  updatedAt: '2026-05-01T10:00:00.000Z',
  refinementHistory: [],
  ...more,
});

/** The screen over bios that live in this test. `held` keeps rewrites waiting until they are let go. */
async function openBios(...stored: BioRecord[]) {
  const bios = new Map(stored.map((bio) => [bio.id, bio]));
  // Each waiting rewrite leaves its resolver here, for `letGo` to call.
  const held: (() => void)[] = [];
  const rewrite = async (route: Route) => {
    const { id, instruction } = route.request().postDataJSON();
    // Waits before the bio is read and changed, so patches that arrive in the meantime are part of
    // the answer.
    await new Promise<void>((resolve) => held.push(resolve));
    const bio = bios.get(id)!;
    // With the instruction "warmly" the draft becomes "Written more warmly.", without one "Written
    // anew."
    Object.assign(bio, { draft: `Written ${instruction ? `more ${instruction}` : 'anew'}.` });
    return route.fulfill({ json: { bio } });
  };
  const page = await openPage();
  // Playwright asks the route registered last first. Paths below a bio are therefore taken by the
  // next handler, and the creating request is left for this one.
  await page.route('**/api/bio**', (route) => {
    const bio = newBio('bio_new');
    bios.set(bio.id, bio);
    return route.fulfill({ status: 201, json: bio });
  });
  await page.route('**/api/bio/*', (route) => {
    const id = new URL(route.request().url()).pathname.split('/').at(-1)!;
    if (id === 'list') return route.fulfill({ json: { bios: [...bios.values()] } });
    if (id === 'generate' || id === 'refine') return rewrite(route);
    const bio = bios.get(id)!;
    // Patches are stored as they come, without merging drafts by their base; the last test covers
    // that with the real server.
    if (route.request().method() === 'PATCH') Object.assign(bio, route.request().postDataJSON());
    return route.fulfill({ json: bio });
  });
  await page.goto(`${address}?view=bio`);
  const letGo = async () => {
    // The request may not have arrived yet when the test gets here. Without waiting, `pop` would
    // give undefined.
    await expect.poll(() => held.length).toBeGreaterThan(0);
    held.pop()!();
  };
  return { page, bios, letGo };
}

// The rewrite of one bio is held while its title is changed and another bio is opened and typed
// into. The answer then has to reach the first bio alone.
test('a draft that comes late belongs to its own bio, and takes back nothing that was changed meanwhile', async () => {
  const { page, bios, letGo } = await openBios(
    newBio('bio_a', { title: 'Byline', draft: 'Old.' }),
    newBio('bio_b', { title: 'Speaker', draft: 'Speaks.' }),
  );
  const draft = page.getByRole('textbox', { name: 'Draft' });
  await page.getByRole('button', { name: 'Byline', exact: true }).click();
  await draft.getByText('Old.').waitFor();
  // Not saved yet when Generate is pressed, so it also checks that a rewrite saves first.
  await page.getByRole('radio', { name: 'Third person' }).check({ force: true });
  await page.getByRole('button', { name: 'Generate' }).click();
  // "Old." was neither generated nor refined here, so the question comes up.
  await page.getByRole('dialog').getByRole('button', { name: 'Generate' }).click();
  // Changed after the rewrite has begun: adopting the answer must not bring back "Byline".
  await page.getByRole('textbox', { name: 'Title' }).fill('Author');
  await page.getByRole('button', { name: 'All bios' }).click();
  await page.getByRole('button', { name: 'Speaker', exact: true }).click();
  await draft.getByText('Speaks.').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' Often.');
  await letGo();
  await expect.poll(() => bios.get('bio_b')?.draft).toBe('Speaks. Often.');
  // The store and the visible editor are checked apart, as a stray draft could spoil either of
  // them.
  await expect.poll(() => draft.innerText()).toBe('Speaks. Often.');

  await page.getByRole('button', { name: 'All bios' }).click();
  await page.getByRole('button', { name: 'Author', exact: true }).click();
  await draft.getByText('Written anew.').waitFor();
  expect(bios.get('bio_a')).toMatchObject({
    title: 'Author',
    perspective: 'third-person',
    draft: 'Written anew.',
  });
});

// The failure arrives after the editor is closed, so it has to come as a toast that names the bio.
test('whoever has left a bio hears that its new draft has failed', async () => {
  const { page } = await openBios(newBio('bio_a', { title: 'Byline' }));
  let fail = () => {};
  await page.route('**/api/bio/generate', async (route) => {
    await new Promise<void>((resolve) => {
      fail = resolve;
    });
    await route.fulfill({ status: 502, json: { error: 'Invalid API key' } });
  });
  await page.getByRole('button', { name: 'Byline', exact: true }).click();
  // The waiting begins before the click, or a quick request could be missed. The draft is empty,
  // so no question comes between.
  const request = page.waitForRequest('**/api/bio/generate');
  await page.getByRole('button', { name: 'Generate' }).click();
  await request;
  await page.getByRole('button', { name: 'All bios' }).click();
  fail();
  // Put together from three places: the title from `tellFailure`, "Generate failed" from the
  // writer, and the reason from the server's answer.
  await page.getByText('Byline: Generate failed: Invalid API key').waitFor();
});

// The first bio's answer is held back until the second one is open, and must then not take its
// place.
test('the bio that was chosen last stays open, however late another one arrives', async () => {
  const { page } = await openBios(
    newBio('bio_a', { title: 'Byline', draft: 'Old.' }),
    newBio('bio_b', { title: 'Speaker', draft: 'Speaks.' }),
  );
  let letGo = () => {};
  const isFree = new Promise<void>((resolve) => {
    letGo = resolve;
  });
  await page.route('**/api/bio/bio_a', async (route) => {
    await isFree;
    // Hands the request on to the handler of `openBios`, which answers as usual.
    await route.fallback();
  });
  await page.getByRole('button', { name: 'Byline', exact: true }).click();
  await page.getByText('Opening…').waitFor();
  await page.getByRole('button', { name: 'Speaker', exact: true }).click();
  const draft = page.getByRole('textbox', { name: 'Draft' });
  await draft.getByText('Speaks.').waitFor();
  // Set up before the answer is released, so that it cannot slip by.
  const answer = page.waitForResponse('**/api/bio/bio_a');
  letGo();
  // Waits for the whole body and not just for the headers.
  await (await answer).finished();
  // By now the screen has shown what it was going to.
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
  await expect.poll(() => draft.innerText()).toBe('Speaks.');
});

// The copy carries plain text and HTML. In the plain text bold loses its signs, list items get
// bullets and the link is followed by its address in brackets, while the tildes stay as typed.
test('a copied bio takes its formatting along, and shows no signs where there is none', async () => {
  const { page } = await openBios(
    newBio('bio_a', { draft: '**Ada** ~~rows~~ sails.\n\n- [Log](https://example.org/)\n- ada@example.org' }),
  );
  const copied: string[] = [];
  await page.exposeFunction('noteCopied', (text: string) => copied.push(text));
  await page.evaluate(() => {
    // Replaces the system clipboard, so the test sees exactly what the page writes, without asking
    // for permission.
    navigator.clipboard.write = async ([item]) => {
      const read = async (type: string) => (await item!.getType(type)).text();
      Reflect.get(window, 'noteCopied')(`${await read('text/plain')}\n${await read('text/html')}`);
    };
  });
  await page.getByRole('button', { name: 'Copy' }).click();
  await expect
    .poll(() => copied.join())
    .toContain('Ada ~~rows~~ sails.\n\n• Log (https://example.org/)\n• ada@example.org\n<p><strong>');
});

test('whoever only looked at a new bio finds it again instead of a second one', async () => {
  const { page, bios } = await openBios(newBio('bio_a', { draft: 'Old.' }));
  const create = page.getByRole('button', { name: 'New', exact: true });
  const draft = page.getByRole('textbox', { name: 'Draft' });
  // The first round types nothing and the second writes something, both starting from the New
  // button.
  for (const words of ['', 'Written.']) {
    await create.click();
    await draft.click();
    await page.keyboard.type(words);
    await page.getByRole('button', { name: 'All bios' }).click();
    await create.waitFor();
    expect([...bios.keys()]).toEqual(['bio_a', 'bio_new']);
  }
  await expect.poll(() => bios.get('bio_new')?.draft).toBe('Written.');
  // Now that the bio has words in it, New has to send a creating request again instead of opening
  // the same one.
  const creation = page.waitForRequest((request) => request.method() === 'POST');
  await create.click();
  await creation;
});

test('a draft is refined, and can go back to where there was none', async () => {
  // One letter longer than the 60 that the question shows, so it must be cut and end in an
  // ellipsis.
  const instruction = 'x'.repeat(61);
  const entry = {
    id: 'r_1',
    timestamp: '2026-05-01T10:00:00.000Z',
    instruction,
    before: '',
    after: 'First.',
  };
  const { page, bios, letGo } = await openBios(
    newBio('bio_a', { draft: 'First.', refinementHistory: [entry] }),
  );
  const draft = page.getByRole('textbox', { name: 'Draft' });
  await page.getByRole('button', { name: 'About Page', exact: true }).click();
  await draft.getByText('First.').waitFor();
  // The spaces around it must be gone from the request, or the fake would answer with them in the
  // draft.
  await page.getByRole('textbox', { name: 'Lumora workshop' }).fill(' warmly ');
  await page.keyboard.press('Enter');
  await letGo();
  await draft.getByText('Written more warmly.').waitFor();

  await page.getByRole('button', { name: /^Revision History/ }).click();
  await page.getByRole('button', { name: 'Roll back' }).click();
  await page.getByText(`Roll back to the version before "${'x'.repeat(60)}…"?`).waitFor();
  await page.getByRole('dialog').getByRole('button', { name: 'Roll back' }).click();
  await expect.poll(() => bios.get('bio_a')?.draft).toBe('');
  // An empty rich-text editor may still report a line break, hence the trim.
  expect((await draft.innerText()).trim()).toBe('');
  // Rolling back sets the draft and leaves the history entry where it is. The fake server adds
  // none of its own.
  expect(bios.get('bio_a')?.refinementHistory).toHaveLength(1);
});

test('what the assistant has written takes the place of the old draft', async () => {
  const { page, bios } = await openBios(newBio('bio_a', { draft: 'First.' }));
  // Plays the assistant's part through window events. Name and detail travel as one array because
  // `evaluate` takes a single argument.
  const raise = (name: string, detail: object) =>
    page.evaluate(([name, detail]) => window.dispatchEvent(new CustomEvent(name, { detail })), [
      `kestrelbay:lumora-${name}-bio`,
      detail,
    ] as const);
  await page.getByRole('button', { name: 'About Page', exact: true }).click();
  await page.getByRole('textbox', { name: 'Draft' }).getByText('First.').waitFor();
  await raise('editing', { phase: 'start', bioId: 'bio_a' });
  await page.getByText('Lumora is editing…').waitFor();
  // Changed in the store behind the page's back, so the page can know the text only by loading the
  // bio again after the event.
  bios.get('bio_a')!.draft = 'Hers.';
  await raise('updated', { bioId: 'bio_a', summary: 'Shorter' });
  await page.getByRole('textbox', { name: 'Draft' }).getByText('Hers.').waitFor();
  // The news of the update must lift the cover by itself; no event for an end is raised here.
  await page.getByText('Lumora is editing…').waitFor({ state: 'detached' });
});

// Follows one draft through refusing, generating, undoing, rolling back and a change from outside,
// and looks after each step for the user's words.
test('no step takes away what the user has written', async () => {
  const provider = await startFakeProvider();
  // Set before the server starts, so that it finds the fake provider.
  Object.assign(process.env, provider.env);
  const settings = { anthropicApiKey: 'a', preferredModel: 'claude-sonnet-4-6' };
  const server = await startTestServer({ settings });
  const { body: bio } = await server.post('/bio', { title: 'Byline' });
  const read = async () => (await server.get(`/bio/${bio.id}`)).body as BioRecord;
  const page = await openInterface({ shell: server.host.shell, url: server.url });
  // `exact` does not apply to a pattern, which is needed for the history button because its label
  // also holds the count.
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  const draft = page.getByRole('textbox', { name: 'Draft' });
  await button('Content').click();
  await page.getByRole('menuitem', { name: 'Bio' }).click();
  await button('Byline').click();
  await draft.click();
  await page.keyboard.type('I sail.');

  provider.reply('I sail far.');
  await button('Generate').click();
  await page.getByText('Yours goes into the revision history.').waitFor();
  // Escape turns the question down, and the typed draft has to stay.
  await page.keyboard.press('Escape');
  await draft.getByText('I sail.').waitFor();
  // The news of the draft overtake the answer.
  await page.route('**/api/bio/generate', async (route) => {
    const { status, body } = await server.post('/bio/generate', route.request().postDataJSON());
    // The answer is kept back until the page already shows the draft by another way. Adopting it
    // afterwards must then do no harm.
    await draft.getByText('I sail far.').waitFor();
    await route.fulfill({ status, json: body });
  });
  await button('Generate').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Generate' }).click();
  await draft.getByText('I sail far.').waitFor();
  // It has another name until the answer is there, too.
  await button('Generate').waitFor();
  // One undo has to bring back the whole draft from before the generation, and the redo below the
  // generated one.
  await draft.press('Control+z');
  await draft.getByText('I sail.', { exact: true }).waitFor();
  await draft.press('Control+Shift+z');

  await draft.press('Control+End');
  // These words are in no history entry yet. Rolling back now would lose them if they were not
  // recorded on the way.
  await page.keyboard.type(' And wide.');
  await button(/^Revision History/).click();
  await button('Roll back').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Roll back' }).click();
  await draft.getByText('I sail.', { exact: true }).waitFor();
  // The draft given up by the rollback, with the user's addition, is now the text before the
  // latest entry.
  await expect
    .poll(async () => (await read()).refinementHistory.at(-1)?.before)
    .toBe('I sail far. And wide.');

  // She has changed the beginning, while the user was writing the end.
  await draft.press('Control+End');
  await page.keyboard.type(' Often.');
  await server.patch(`/bio/${bio.id}`, { draft: 'We sail.' });
  await draft.getByText('We sail. Often.').waitFor();
  await expect.poll(async () => (await read()).draft).toBe('We sail. Often.');
  await provider.stop();
});
