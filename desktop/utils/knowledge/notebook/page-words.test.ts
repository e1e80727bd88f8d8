/*
 * Checks that a search notices a text that was changed on disk while its record in the index
 * stayed the same.
 */
import { expect, test, vi } from 'vitest';
import { createTestNotebook, pageRecord } from './test-notebook.js';

// With 1001 pages, one more than `MANY_PAGES`, the texts are checked in the background and not
// within the search.
test.each([1, 1001])(
  'of %i pages, a search knows what another program has written into one',
  async (count) => {
    const notebook = createTestNotebook();
    notebook.write(
      'pages.json',
      Array.from({ length: count }, (_, number) => pageRecord(`${number}`)),
    );
    notebook.write('content/0.html', '<p>A canoe</p>');
    const manager = notebook.open();
    const find = async (text: string) => (await manager.searchPages('anna', text)).map(({ id }) => id);
    expect(await find('canoe')).toEqual(['0']);
    notebook.write('content/0.html', '<p>A kayak</p>');
    // With many pages, it may take a quarter of a minute.
    const now = performance.now();
    // Moves the clock past the 15 seconds of `LOOK_INTERVAL_MS`.
    vi.spyOn(performance, 'now').mockReturnValue(now + 16_000);
    await vi.waitFor(async () => expect([await find('canoe'), await find('kayak')]).toEqual([[], ['0']]));
    vi.restoreAllMocks();
  },
);
