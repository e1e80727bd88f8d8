/*
 * Tests the main window, its spell-check popup and the application menu against a headless shell
 * instead of a real desktop. `open` builds a fresh shell and state for each call, creates the
 * window and then the menu, and returns the handles a test needs. A test acts as the user through
 * `shell.user` and then compares what the shell has recorded: window actions, dialogs and menus.
 */
import { expect, test, vi } from 'vitest';
import { createMainState, type MainProcess } from '../lifecycle/main-process.js';
import { createHeadlessShell, type HeadlessShell } from '../shell/headless-shell.js';
import { createMenu } from './application-menu.js';
import { createWindow, revealApplication } from './main-window.js';

/**
 * On macOS this gives the window both its first size and the bounds it is set to; elsewhere the
 * code under test does not ask for it.
 */
const workArea = { x: 0, y: 25, width: 1680, height: 1000 };

function open(platform: NodeJS.Platform, isDev = false, shellChanges: Partial<HeadlessShell> = {}) {
  // Changes are laid over the shell before the window exists, because `createWindow` takes
  // `openExternal` from it at that moment.
  const shell = { ...createHeadlessShell({ workArea, version: '1.2.3' }), ...shellChanges };
  const main = {
    shell,
    isDev,
    platform,
    apiOrigin: { getOrigin: () => 'http://localhost:8765' },
    state: createMainState(),
    log: { debugLog() {} },
  } as unknown as MainProcess;
  createWindow(main);
  createMenu(main);
  const window = shell.windows()[0]!;
  // A function, so that each call sees the actions recorded up to then.
  const actions = () => shell.record.windowActions.map(({ action }) => action);
  return { shell, main, window, actions };
}

test('the window appears, filling the screen, once its page has painted', () => {
  const { shell, window, actions } = open('linux', true);
  expect(window.isVisible()).toBe(false);
  shell.user.pagePainted(window);
  // The page loads at creation because `getOrigin` already answers; the other three follow the
  // first paint, with the tools there because `isDev` is true.
  expect(actions()).toEqual(['load', 'openDeveloperTools', 'maximize', 'show']);
  window.focus();
  expect(actions()).toContain('focusPage');

  // A second paint must leave a hidden window hidden: `hasPainted` is set by now.
  window.hide();
  shell.user.pagePainted(window);
  expect(window.isVisible()).toBe(false);
});

test('on macOS it keeps clear of menu bar and dock', () => {
  const { shell, window, actions } = open('darwin');
  shell.user.pagePainted(window);
  expect(actions()).toEqual(['load', 'setBounds', 'show']);
});

test('while the user chooses a profile, the selector is what comes to the front', () => {
  const { shell, main, window } = open('darwin');
  // Any window other than `state.mainWindow` counts as the selector, so its title and size play no
  // part.
  const selector = shell.createWindow({ title: 'Select Profile', width: 1, height: 1, page: {} });
  shell.user.pagePainted(window);
  revealApplication(main);
  expect([window.isVisible(), selector.isFocused()]).toEqual([false, true]);
});

test('the address of a link that no program opens is there to be copied', async () => {
  const openExternal = () => Promise.reject(new Error('xdg-open failed'));
  const { shell, window } = open('linux', false, { openExternal });
  shell.user.requestWindow(window, 'https://example.org/keys');
  // The dialog comes after the rejected promise has been handled, hence the wait.
  await vi.waitFor(() =>
    expect(shell.record.dialogs[0]?.options).toMatchObject({ detail: 'https://example.org/keys' }),
  );
});

test('a misspelled word in a text field offers up to six corrections', () => {
  const { shell, window, actions } = open('linux');
  const words = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i'];
  const rightClick = (isEditable: boolean, misspelledWord: string, dictionarySuggestions: string[]) =>
    shell.user.rightClick(window, { isEditable, misspelledWord, dictionarySuggestions });
  const labels = () => shell.user.menus.popup.map(({ label, type }) => label ?? type);

  // Neither click opens a popup: the first has no misspelled word, the second is outside a text
  // field.
  rightClick(true, '', []);
  rightClick(false, 'teh', ['the']);
  expect(labels()).toEqual([]);
  rightClick(true, 'teh', words);
  // Nine suggestions are cut to `a` to `f`; the separator has no label, so its type stands in the
  // list.
  expect(labels()).toEqual([...words.slice(0, 6), 'separator', 'Add "teh" to dictionary']);
  shell.user.clickPopup('b');
  shell.user.clickPopup('Add "teh" to dictionary');
  expect(actions().slice(-2)).toEqual(['replaceMisspelling b', 'addWordToDictionary teh']);
  rightClick(true, 'xqz', []);
  expect(labels()[0]).toBe('No suggestions');
});

test.each([
  ['linux', ['File', 'Edit', 'View', 'Help'], ['User Profiles...', 'separator', 'Quit']],
  ['darwin', ['Kestrelbay', 'File', 'Edit', 'View', 'Help'], ['User Profiles...', 'separator']],
] as const)('the menus on %s', (platform, menus, fileItems) => {
  const { shell } = open(platform);
  const { application } = shell.user.menus;
  expect(application.map(({ label }) => label)).toEqual(menus);
  const file = application.find(({ label }) => label === 'File');
  // Quit is missing from the File menu on macOS, and so the separator ends the list there.
  expect(file?.submenu?.map(({ label, type }) => label ?? type)).toEqual(fileItems);
  shell.user.clickMenu('Help', 'About Kestrelbay');
  expect(shell.record.dialogs[0]?.options).toMatchObject({
    detail: expect.stringMatching(/^Version 1\.2\.3\n/),
  });
});
