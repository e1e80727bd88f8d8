/*
 * Tests the library screen in a real browser against made-up answers. The page is served once for
 * the whole file, but `openLibrary` opens a new page for each test, so filters and routes do not
 * carry over. Each test gives a function that stands in for the library's answer and is asked
 * again at every request, which lets a test change the answer midway and then press Refresh.
 */
import type { Route } from 'playwright-core';
import sharp from 'sharp';
import { expect, test } from 'vitest';
import { openPage } from '#desktop/testing/browser.js';
import { servePage } from '#desktop/testing/serve-page.js';
import type { MediaLibraryImage } from '#shared/projects/media-library.js';

const address = await servePage('src/frontend/src/media-library/testing/media-library-page.tsx');
/**
 * One real PNG serves as the content of every image, so the browser can load and lay out the
 * pictures.
 */
const PNG = await sharp({ create: { width: 60, height: 40, channels: 3, background: 'red' } })
  .png()
  .toBuffer();

/**
 * Builds a library entry from what a test cares about: `image('Map.png', 'pasted', 'Maps')` lies
 * at `images/Map.png` in the project with the id `maps`. The extension is `png` whatever the name
 * says, and an `mtime` of 0 means that the viewer shows no date.
 */
const image = (fileName: string, type: string, projectName: string, size = 0): MediaLibraryImage => ({
  ...{ fileName, type, projectName, size, mtime: 0 },
  ...{ filePath: `images/${fileName}`, projectId: projectName.toLowerCase(), ext: 'png' },
});

/**
 * Opens the screen with its requests answered here. `library` returns the JSON to send, or answers
 * the route itself and returns nothing, as is needed for a status other than 200.
 */
async function openLibrary(library: (route: Route) => unknown) {
  const page = await openPage();
  // Has to be set up before `goto`, or the first requests would go past it.
  await page.route(`${address}api/**`, async (route) => {
    const { pathname } = new URL(route.request().url());
    if (pathname === '/api/fs/raw') return route.fulfill({ body: PNG, contentType: 'image/png' });
    if (pathname.startsWith('/api/projects')) return route.fulfill({ json: [] });
    // Undefined means that `library` has already fulfilled the route. Fulfilling it a second time
    // would throw.
    const json = await library(route);
    if (json !== undefined) await route.fulfill({ json: json as object });
  });
  await page.goto(address);
  return page;
}

test('images are found by origin, project and name, and shown whole', async () => {
  const images = [
    image('Map.png', 'pasted', 'Maps', 1536),
    image('coast.svg', 'svg', 'Maps'),
    image('old_mapped-boat.png', 'generated', 'Boats'),
  ];
  const page = await openLibrary(() => ({ images }));
  const cards = page.getByRole('list', { name: 'Images' }).getByRole('listitem');
  await page.getByText('3 images across all projects').waitFor();
  // 1536 bytes are 1.5 times 1024.
  await cards.getByText('1.5 KB').waitFor();
  // Case and the blanks around the words do not count. Two names match, `Map.png` and
  // `old_mapped-boat.png`; `coast.svg` does not, though its project is called Maps, since the
  // search looks at file names alone.
  await page.getByPlaceholder('Search filenames…').fill(' MAP ');
  await expect.poll(() => cards.count()).toBe(2);
  await page.getByText('3 images across all projects · 2 shown').waitFor();
  // Nobody remembers what stands between the words of a name.
  await page.getByPlaceholder('Search filenames…').fill('mapped boat');
  await expect.poll(() => cards.count()).toBe(1);
  await page.getByPlaceholder('Search filenames…').fill('map');
  await page.getByRole('radio', { name: 'Book Club 0' }).check({ force: true });
  await page.getByText('No images match these filters.').waitFor();
  // Still 3 while the search for "map" leaves two, as the counts are those of the whole library.
  await page.getByRole('radio', { name: 'All 3' }).check({ force: true });
  await page.getByRole('combobox', { name: 'Project' }).click();
  await page.getByRole('option', { name: 'Boats' }).click();
  // The search for "map" still holds, so the project and the name must both fit.
  await expect.poll(() => cards.count()).toBe(1);
  await page.getByRole('combobox', { name: 'Project' }).click();
  await page.getByRole('option', { name: 'All projects' }).click();

  await cards.getByRole('button', { name: 'Map.png' }).click();
  const viewer = page.getByRole('dialog');
  await viewer.getByText('Map.png · Maps').waitFor();
  // The search leaves out `coast.svg`, so the next picture is the one from Boats.
  await page.keyboard.press('ArrowRight');
  await viewer.getByText('old_mapped-boat.png · Boats').waitFor();
  // A click on the picture itself must not close the viewer; only Escape does so below.
  await viewer.getByRole('img').click();
  await expect.poll(() => viewer.count()).toBe(1);
  await page.keyboard.press('Escape');
  await viewer.waitFor({ state: 'detached' });
});

test('an image that was written again under its name is shown as it is now', async () => {
  const boat = image('boat.png', 'pasted', 'Boats');
  const page = await openLibrary(() => ({ images: [boat] }));
  const shown = page.getByRole('img', { name: 'boat.png' });
  const before = await shown.getAttribute('src');
  // The handler returns this very object, so the next request gets the new time. The name and path
  // stay the same, and only a changed address makes the browser fetch the picture again.
  boat.mtime += 1;
  await page.getByRole('button', { name: 'Refresh' }).click();
  await expect.poll(() => shown.getAttribute('src')).not.toBe(before);
});

test('a large library grows as the user scrolls', async () => {
  const images = Array.from({ length: 400 }, (_, index) => image(`${index}.png`, 'pasted', 'Maps'));
  const page = await openLibrary(() => ({ images }));
  const last = page.getByRole('img', { name: '399.png' });
  // Without `exact` the name would also match `10.png`, `20.png` and so on.
  await page.getByRole('img', { name: '0.png', exact: true }).waitFor();
  // The last image is not in the document at first, which shows that the grid starts with only a
  // part of the 400.
  await expect.poll(() => last.count()).toBe(0);
  await expect
    .poll(async () => {
      // Each try scrolls to the last card there is by then, which brings in more, until number 399
      // is among them.
      await page.getByRole('listitem').last().scrollIntoViewIfNeeded();
      return last.count();
    })
    .toBe(1);
});

test('a library that cannot be read is not called empty', async () => {
  // Read at each request, so setting it to false mends the answer for the Refresh that follows.
  // The same screen must then go from the error to the text for an empty library.
  let isBroken = true;
  const page = await openLibrary((route) =>
    isBroken
      ? route.fulfill({ status: 500, json: { error: 'Failed to scan media library' } })
      : { images: [] },
  );
  await page.getByText('Failed to scan media library').waitFor();
  isBroken = false;
  await page.getByRole('button', { name: 'Refresh' }).click();
  await page.getByText('No images yet.').waitFor();
});
