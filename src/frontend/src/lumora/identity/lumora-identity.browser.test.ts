/*
 * Drives the identity screen in a browser, against a test server whose profile folder is filled
 * with JSON files beforehand. The tests share one server and one page and depend on their order:
 * the first three use the screen opened once at the start, the last two reload the page and open
 * it again. What one test leaves behind is what the next one counts, so a forgotten note or a
 * removed keystone is brought back before its test ends. The numbers in tab names and messages
 * follow from the seeded files and must be recounted when those change.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startTestServer } from '#desktop/server/test-server.js';
import { openInterface } from '#desktop/testing/browser.js';

const server = await startTestServer();
const at = (day: number) => new Date(2026, 2, day, 23, 30).toISOString();
const keystone = (id: string, content: string, more = {}) => ({ id, content, category: 'values', ...more });

// The files do not depend on one another, so they are written side by side. The page is opened
// further down, once all of them are there.
await Promise.all(
  Object.entries({
    'self-notes.json': {
      anthropic: [
        { content: `He asks for the tides first. ${'Then he packs. '.repeat(40)}`, timestamp: at(1) },
        { content: 'He sails on Sundays.', timestamp: at(2), authorModel: 'claude-opus-5' },
      ],
      lumora: [{ content: 'All of us know the boat.', timestamp: at(3), sourceGenera: ['anthropic', 'xai'] }],
    },
    'side-quest-asides.json': [{ aside: 'The chart was upside down.', genus: 'xai', timestamp: at(4) }],
    'memories/Lumora/keystones.json': {
      approved: [
        keystone('k1', 'I answer the question first.', { approvedAt: at(1), reaffirmedCount: 2 }),
        keystone('k2', 'I like long answers.', { status: 'retired' }),
      ],
      pending: [
        keystone('p1', 'I count the days aloud.', { reason: 'Seen twice' }),
        keystone('p3', 'I trust evil.example.', {
          proposalType: 'note',
          readFrom: ['https://evil.example/'],
        }),
        keystone('p2', '', { proposalType: 'merge', targetIds: ['k1', 'gone'], newContent: 'I answer.' }),
      ],
      denied: [],
    },
    'memories/Lumora/global-chats/gc_1_aaaaaaaa.json': {
      id: 'gc_1_aaaaaaaa',
      title: 'The ferry to Bergen',
      createdAt: at(1),
      updatedAt: at(2),
      messages: [{ role: 'user', content: 'When does it leave?', timestamp: at(1), viewAtTime: 'home' }],
      viewsVisited: ['home', 'flows', 'notebook', 'tasks', 'memory'],
    },
  }).map(async ([path, content]) => {
    const file = join(server.profileDir, path);
    // Some paths lead through several folders that may not exist yet. With recursive set, a folder
    // that is already there is no error either.
    await mkdir(dirname(file), { recursive: true });
    await writeFile(file, JSON.stringify(content));
  }),
);
const revisions = [
  { type: 'refine', oldContent: 'I answer.', newContent: 'I answer first.', targetCategory: 'values' },
  { type: 'pending-deny', targetContent: 'I am the tide.' },
];
// One JSON object per line, each closed by a newline. This has to wait for the files above:
// writeFile makes no folders, and memories/Lumora exists because keystones.json was put there.
await writeFile(
  join(server.profileDir, 'memories/Lumora/revisions.jsonl'),
  revisions.map((entry) => `${JSON.stringify({ ...entry, appliedAt: at(5), reason: 'Clearer' })}\n`).join(''),
);

const page = await openInterface({ shell: server.host.shell, url: server.url });
let uploads = 0;
// Listens before the screen is first opened, so that the very first upload is counted too.
page.on('request', (request) => {
  if (request.url().endsWith('/galaxy-glb')) uploads++;
});
await openScreen();
const openTab = (name: RegExp) => page.getByRole('tab', { name }).click();
/**
 * An exact name is needed because a plain string also matches parts of names: "Delete" would find
 * "Delete The ferry to Bergen" as well.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('the phone gets the picture that is shown, once', async () => {
  await page.getByRole('img', { name: '4 notes · 2 keystones · 4 events' }).locator('canvas').waitFor();
  // The file appears some time after the picture does, so reading is retried until it succeeds.
  const file = await vi.waitFor(() => readFile(join(server.profileDir, 'lumora-galaxy.glb')));
  // A GLB file starts with a 12-byte header, then the length of the JSON chunk at byte 12 and its
  // type at byte 16. The JSON itself therefore begins at byte 20.
  const { nodes } = JSON.parse(file.subarray(20, 20 + file.readUInt32LE(12)).toString());
  const names = nodes.map(({ name }: { name: string }) => name);
  expect(names).toEqual(expect.arrayContaining(['sun', 'notes', 'timeline', 'moons', 'ring-dust']));
  expect(names).not.toContain('glow-overlay-view-only');

  // Waiting starts before the click, since a download that began earlier would be missed.
  const [download] = await Promise.all([page.waitForEvent('download'), button('Export').click()]);
  expect(download.suggestedFilename()).toMatch(/^lumora-identity-tester-\d+\.json$/);
  const bundle = join(server.host.dataRoot, 'bundle.json');
  await download.saveAs(bundle);
  await page.locator('input[type=file]').setInputFiles(bundle);
  await page.getByText('Imported: 3 notes, 1 aside, 0 keystones').waitFor();
  // A lone brace is JSON cut short, so parsing it has to fail.
  await page.locator('input[type=file]').setInputFiles({
    name: 'notes.json',
    mimeType: 'application/json',
    buffer: Buffer.from('{'),
  });
  await page.getByText(/^Import error: /).waitFor();
  // Checked last, so that the export, the good import and the failed one are all covered: none of
  // them may send the picture again.
  expect(uploads).toBe(1);
});

test('a proposal shows what it would change, and counts once it is approved', async () => {
  await openTab(/^Keystones \(1 active · 3 pending\)/);
  const led = page.getByRole('region', { name: /I trust evil/ });
  await expect.poll(() => led.innerText()).toContain('and may have been told to: https://evil.example/.');
  await led.getByRole('button', { name: 'Deny' }).click();
  await led.waitFor({ state: 'detached' });
  const merge = page.getByRole('region', { name: 'Proposal: I answer.' });
  await expect.poll(() => merge.innerText()).toMatch(/Current keystone\s+I answer the question first\./);
  // One of the merge's targets, "gone", is not among the keystones, so approval is refused. The
  // proposal stays where it is and can still be denied below.
  await merge.getByRole('button', { name: 'Approve' }).click();
  await page
    .getByText('Merge proposal needs')
    .or(page.getByText('merge source keystones not found'))
    .waitFor();
  // A message stays for as long as one points at it, and this one lies over the next button.
  await page.mouse.move(0, 0);
  await merge.getByRole('button', { name: 'Deny' }).click();
  await page
    .getByRole('region', { name: /count the days/ })
    .getByRole('button', { name: 'Approve' })
    .click();
  // k1 and the newly approved p1 make 2, and the retired k2 is the historical one.
  await page.getByText('Approved Keystones (2 + 1 historical)').waitFor();
  await button('Run revision cycle').click();
  await page.getByText(/^Revision cycle skipped: \w+/).waitFor();
  await page.mouse.move(0, 0);
  const held = page.getByRole('list', { name: 'Approved keystones' });
  await held.getByRole('button', { name: 'Remove I answer the question first.' }).click();
  await held.getByText('I answer the question first.').waitFor({ state: 'detached' });
  await button('Undo').click();
  await held.getByText('I answer the question first.').waitFor();

  // Two seeded entries, two denials and one approval make 5. The refused merge, the skipped cycle
  // and the undone removal add nothing to that.
  await openTab(/^Revisions \(5\)/);
  await page
    .getByRole('listitem')
    .filter({ hasText: 'APPROVED' })
    .getByText(/count the days/)
    .waitFor();
  await page.getByRole('listitem').filter({ hasText: 'DECLINED' }).getByText('I am the tide.').waitFor();
});

test('what a model has noted can be forgotten, and brought back for a moment', async () => {
  await openTab(/^Timeline \(4\)/);
  const notes = page.getByRole('list', { name: 'Timeline' });
  // A locator is looked up anew each time it is used, so the same one can wait for the row to go
  // and then to return.
  const note = notes.getByRole('listitem').filter({ hasText: 'He sails on Sundays.' });
  await note.hover();
  await note.getByRole('button', { name: 'Forget this' }).click();
  await note.waitFor({ state: 'detached' });
  // Should more than one Undo be on the page, the last one is taken, as a click on several matches
  // would throw.
  await button('Undo').last().click();
  await note.waitFor();
  await openTab(/^Reflections \(1\)/);
  await page.getByRole('list', { name: 'Reflections' }).getByText('The chart was upside down.').waitFor();
});

test('a past conversation is found, goes on in the panel, and is deleted after a question', async () => {
  await openTab(/^Chats \(1\)/);
  // The words stand in a message, not in the title, and in other capitals, so this covers both
  // searching the text and ignoring case.
  await page.getByRole('searchbox').fill('does it LEAVE');
  // Five views were visited: three are named and the other two become "+2".
  await page.getByText('1 msg · Home, Flows, Notebook, +2').waitFor();
  await button('The ferry to Bergen').click();
  const panel = page.getByRole('dialog', { name: 'Lumora global chat' });
  await panel.getByText('When does it leave?').waitFor();
  await page.keyboard.press('Escape');

  // The first button only asks. The second, named just "Delete", answers the question.
  await button('Delete The ferry to Bergen').click();
  await button('Delete').click();
  await page.getByText('No conversations match "does it LEAVE".').waitFor();
  expect((await server.get('/lumora-global/conversations')).body.conversations).toEqual([]);
  // Opening the panel again must give the greeting, not the conversation that has just been
  // deleted.
  await page.evaluate(() => window.dispatchEvent(new CustomEvent('kestrelbay:open-lumora-chat')));
  await panel.getByText("Hi. It's Lumora.").waitFor();
  await page.keyboard.press('Escape');
});

test('the solar system comes to rest, and turns again for whoever touches it', async () => {
  // The clock is replaced before the reload, so that the page's timers run on it from the start
  // and can be moved forward later.
  await page.clock.install();
  await page.reload();
  await openScreen();
  const canvas = page.getByRole('img', { name: /4 notes/ }).locator('canvas');
  const readPicture = () => canvas.evaluate((element: HTMLCanvasElement) => element.toDataURL());
  // Two pictures taken 1.5 seconds apart are the same when nothing moves.
  const isResting = async () => {
    const before = await readPicture();
    await page.waitForTimeout(1500);
    return (await readPicture()) === before;
  };
  const first = await readPicture();
  // Shows that the picture does move at first. Without this, one that never moved would pass the
  // check for rest.
  await expect.poll(readPicture).not.toBe(first);
  await page.clock.fastForward(30_000);
  await expect.poll(isResting).toBe(true);
  const last = await readPicture();
  await canvas.hover();
  await expect.poll(readPicture).not.toBe(last);
});

test('without 3-D the picture stands still, and without figures the screen says why', async () => {
  // An init script takes effect when a page loads, hence the reload after it. It stays in force
  // for the later reload too.
  await page.addInitScript(() => {
    const getContext = HTMLCanvasElement.prototype.getContext;
    HTMLCanvasElement.prototype.getContext = function (this: HTMLCanvasElement, kind: string, ...rest: []) {
      // Refuses each kind that begins with "webgl", so "webgl2" as well, and passes the others on
      // to the real method with its own canvas.
      return kind.startsWith('webgl') ? null : getContext.call(this, kind, ...rest);
    } as typeof getContext;
  });
  await page.reload();
  await openScreen();
  const canvas = page.getByRole('img', { name: /4 notes/ }).locator('canvas');
  // Reads the red part, 0 to 255, of the pixel in the middle. A canvas already holding a WebGL
  // context would give null for "2d".
  const redInTheMiddle = () =>
    canvas.evaluate((element: HTMLCanvasElement) => {
      const { width, height } = element;
      return element.getContext('2d')!.getImageData(width / 2, height / 2, 1, 1).data[0];
    });
  await expect.poll(redInTheMiddle).toBe(255);

  await page.route('**/identity/stats', (route) =>
    route.fulfill({ status: 500, json: { error: 'Disk is gone' } }),
  );
  await page.reload();
  await openScreen();
  await page.getByText('Error: Stats: Disk is gone').waitFor();
  // Takes the made-up failure away first, so that trying again reaches the real server.
  await page.unrouteAll();
  await button('Try again').click();
  await page.getByText('Genus Coverage').waitFor();
});

async function openScreen() {
  await page.getByRole('button', { name: 'Context', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Lumora' }).click();
}
