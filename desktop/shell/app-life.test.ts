import { expect, test, vi } from 'vitest';
import { createHeadlessShell } from './headless-shell.js';

const WINDOW = { title: 'Main', width: 800, height: 600, page: {} };

test('the process ends once the last writes are done, and a failed step holds up none of the others', async () => {
  const shell = createHeadlessShell();
  const onAllClosed = vi.fn();
  const reported = vi.spyOn(console, 'error').mockImplementation(() => {});
  let finishWriting = () => {};
  shell.app.on('before-quit', () => {
    throw new Error('broken step');
  });
  shell.app.on('before-quit', () => new Promise<void>((resolve) => (finishWriting = resolve)));
  shell.app.on('window-all-closed', onAllClosed);
  const window = shell.createWindow(WINDOW);

  shell.app.quit();
  expect(window.isDestroyed()).toBe(true);
  expect(shell.record.exitCode).toBeNull();
  // Whoever starts it again by now would otherwise be told that it already runs, and see it end.
  shell.user.launchAgain();
  expect(shell.record.isRelaunched).toBe(true);
  finishWriting();
  await vi.waitFor(() => expect(shell.record.exitCode).toBe(0));
  // Quitting closes the windows; that is not the user closing the last one.
  expect(onAllClosed).not.toHaveBeenCalled();
  expect(reported).toHaveBeenCalledTimes(1);
  reported.mockRestore();
});

test('a window that refuses to close keeps the application open', () => {
  const shell = createHeadlessShell();
  const window = shell.createWindow(WINDOW);
  const refuse = vi.fn((event) => event.preventDefault());
  window.on('close', refuse);
  shell.app.quit();
  expect(shell.record.exitCode).toBeNull();
  refuse.mockImplementation(() => {});
  shell.app.quit();
  expect(shell.record.exitCode).toBe(0);
});
