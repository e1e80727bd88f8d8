/*
 * Puts a shell script in the place of the system's dialog programs and checks how one file dialog
 * gives way to the next. A marker file tells the script's runs apart: the first creates it and
 * stays open, and a later one finds it and prints a path.
 */
import { existsSync } from 'node:fs';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { createDesktopDialogs } from './desktop-dialogs.js';
import type { PageChannel } from './session/page-channel.js';

const folder = await mkdtemp(join(tmpdir(), 'file-dialogs-'));
afterAll(() => rm(folder, { recursive: true }));

const isOpen = join(folder, 'is-open');
// The first stays open for long; in the second, the user chooses.
const program = `#!/bin/sh
if [ -e '${isOpen}' ]; then echo /home/me/notes.txt; else : > '${isOpen}'; exec sleep 600; fi`;
for (const name of ['zenity', 'osascript']) await writeFile(join(folder, name), program, { mode: 0o755 });
// In front of the real path, so that a lookup by name meets these scripts first.
vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);
vi.stubEnv('DISPLAY', ':0');
vi.stubEnv('XDG_CURRENT_DESKTOP', '');

test('a second file dialog takes the place of the first one, which may lie behind the window', async () => {
  const { dialogs } = createDesktopDialogs({ channelOf: () => null, browserPidOf: () => undefined });
  const first = dialogs.pickFile({});
  // Both runs could otherwise miss the marker, and neither would choose.
  await vi.waitUntil(() => existsSync(isOpen));
  expect(await dialogs.pickFile({})).toBe('/home/me/notes.txt');
  expect(await first).toBeNull();
});

test.runIf(process.platform === 'linux')(
  'a dialog behind the window can be brought to the front from there',
  async () => {
    // Questions after the first never settle, so only the chosen path can end the second round.
    const ask = vi.fn<PageChannel['ask']>(() => new Promise(() => {}));
    // The user comes back to the window once, and then chooses.
    ask.mockImplementationOnce(() => vi.waitUntil(() => existsSync(isOpen)));
    // The test before has left the marker, with which the first dialog would choose at once.
    await rm(isOpen);
    const { dialogs } = createDesktopDialogs({
      channelOf: () => ({ ask }) as unknown as PageChannel,
      browserPidOf: () => undefined,
    });
    expect(await dialogs.pickFile({})).toBe('/home/me/notes.txt');
    expect(ask).toHaveBeenCalledTimes(2);
  },
);
