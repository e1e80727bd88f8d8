import { mkdir, mkdtemp, readFile, rm, symlink, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { afterAll, expect, test, vi } from 'vitest';
import { createMainState, type MainProcess } from '../lifecycle/main-process.js';
import { createHeadlessShell } from '../shell/headless-shell.js';
import { getTrustedPageUrl } from '../window/page-url.js';
import { mainWindowBridge } from './bridge-members.js';
import { registerMainWindowCalls } from './main-window-calls.js';

const folder = await mkdtemp(join(tmpdir(), 'bridge-'));
afterAll(() => rm(folder, { recursive: true }));
const dataRoot = join(folder, 'data');
const image = await sharp({ create: { width: 2, height: 2, channels: 3, background: 'red' } })
  .jpeg()
  .toBuffer();
await mkdir(dataRoot);
await mkdir(`${dataRoot}-old`);
for (const path of [join(dataRoot, 'sun.jpg'), join(`${dataRoot}-old`, 'sun.jpg')])
  await writeFile(path, image);
await writeFile(join(dataRoot, 'broken.png'), 'no image');
await symlink(`${dataRoot}-old`, join(dataRoot, 'link'));

async function openBridge() {
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', undefined);
  const shell = createHeadlessShell();
  const main = {
    shell,
    dataRoot,
    isDev: true,
    settings: { getSettings: () => ({}) },
    state: createMainState(),
    log: { debugLog() {} },
  } as unknown as MainProcess;
  const window = shell.createWindow({ title: '', width: 1, height: 1, page: {} });
  main.state.mainWindow = window;
  await window.page.load(getTrustedPageUrl(main)!);
  registerMainWindowCalls(main, () => Promise.reject(new Error('not used here')));

  /** Calls a member of the bridge as the page does. */
  function call(member: string, ...args: unknown[]): Promise<unknown> {
    const { request } = mainWindowBridge.members[member] as { request: string };
    return shell.user.call(window, request, ...args);
  }
  return { shell, window, call };
}

test('copies images of the data folder, and rasterised drawings', async () => {
  const { shell, call } = await openBridge();
  expect(await call('copyImageToClipboard', { absPath: join(dataRoot, 'sun.jpg') })).toEqual({ ok: true });
  const dataUrl = `data:image/jpeg;base64,${image.toString('base64')}`;
  expect(await call('copyImageToClipboard', { dataUrl })).toEqual({ ok: true });
  expect(shell.record.copied).toHaveLength(2);
  expect((await sharp(shell.record.copied[0] as Uint8Array).metadata()).format).toBe('png');
});

test.each([
  [{ absPath: join(`${dataRoot}-old`, 'sun.jpg') }, 'Path outside data directory'],
  [{ absPath: join(dataRoot, 'link', 'sun.jpg') }, 'Path outside data directory'],
  [{ absPath: `${dataRoot}/../data-old/sun.jpg` }, 'Path outside data directory'],
  [{ absPath: 'sun.jpg' }, 'Path outside data directory'],
  [{ absPath: join(dataRoot, 'broken.png') }, 'Could not decode image'],
  [{ absPath: join(dataRoot, 'gone.png') }, 'Could not decode image'],
  [{ dataUrl: 'data:image/png;base64,AAAA' }, 'Could not decode image'],
  [{ dataUrl: 'data:image/png;base64,%%' }, 'Could not decode image'],
  [{ dataUrl: 'data:text/plain,sun' }, 'No image data'],
  [undefined, 'No image data'],
])('does not copy %j', async (request, error) => {
  const { shell, call } = await openBridge();
  expect(await call('copyImageToClipboard', request)).toEqual({ ok: false, error });
  expect(shell.record.copied).toEqual([]);
});

test('saves where the user chose', async () => {
  const { shell, call } = await openBridge();
  const path = join(folder, 'drawing.svg');
  shell.user.answerDialogs(path, path);
  expect(await call('saveImageAs', { ext: 'svg', text: '<svg/>', base64: 'AAAA' })).toEqual({
    ok: true,
    path,
  });
  expect(await readFile(path, 'utf8')).toBe('<svg/>');
  expect(shell.record.dialogs[0]?.options).toMatchObject({
    defaultName: 'image.svg',
    filters: [{ name: 'SVG', extensions: ['svg'] }],
  });
  expect(await call('saveImageAs', {})).toEqual({ ok: false, error: 'No data to write' });
  expect(await call('saveImageAs', { text: 'x' })).toEqual({ ok: false, canceled: true });
});

test('reveals files of the data folder only', async () => {
  const { shell, call } = await openBridge();
  expect(await call('revealPath', join(dataRoot, 'sun.jpg'))).toEqual({ ok: true });
  const backup = join(dataRoot, 'Auto Backups', 'ada', 'kestrelbay-backup-1.zip');
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', join(dataRoot, 'users', 'ada'));
  expect(await call('revealPath', backup)).toEqual({ ok: false, error: 'File not found' });
  expect(await call('revealPath', join(dataRoot, 'Auto Backups', 'ada', 'other.zip'))).toMatchObject({
    error: 'Path outside data directory',
  });
  vi.stubEnv('KESTRELBAY_USER_DATA_DIR', undefined);
  expect(await call('revealPath', 'sun.jpg')).toEqual({ ok: false, error: 'Invalid path' });
  expect(await call('revealPath', join(dataRoot, 'gone.jpg'))).toEqual({
    ok: false,
    error: 'File not found',
  });
  expect(await call('revealPath', join(dataRoot, 'link'))).toMatchObject({ ok: false });
  expect(shell.record.revealedPaths).toHaveLength(1);
});

test('panels hide for a capture and come back, also when it fails', async () => {
  const { shell, window, call } = await openBridge();
  expect(await call('captureRendererScreenshot')).toMatch(/^data:image\/png;base64,/);
  window.page.capture = () => Promise.reject(new Error('no picture'));
  expect(await call('captureRendererScreenshot')).toBeNull();
  const events = shell.record.sent.map(({ channel }) => channel);
  expect(events).toEqual([
    'screenshot:prepare',
    'screenshot:restore',
    'screenshot:prepare',
    'screenshot:restore',
  ]);
});

test('picks a folder and gives the keyboard back to the page', async () => {
  const { shell, window, call } = await openBridge();
  shell.user.answerDialogs(folder);
  expect(await call('selectDirectory')).toBe(folder);
  expect(shell.record.dialogs[0]?.title).toBe('Select Directory');
  expect(await call('forceWindowFocus')).toEqual({ success: true });
  expect(window.isFocused()).toBe(true);
});
