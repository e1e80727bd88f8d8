/*
 * Checks that a drawn menu drops the roles that it has no entry for, tidies the separators left
 * around them, and gives ids that lead back to the source items.
 */
import { expect, test } from 'vitest';
import type { ShellMenuItem } from '../desktop-shell.js';
import { drawMenu, findMenuItem } from './menu-model.js';

test('leaves out what only a native menu can do, and still finds the rest by its id', () => {
  const separator: ShellMenuItem = { type: 'separator' };
  const quit: ShellMenuItem = { role: 'quit' };
  const menu: ShellMenuItem[] = [
    {
      label: 'Kestrelbay',
      submenu: [
        { role: 'services' },
        separator,
        { role: 'hide' },
        separator,
        { role: 'showAll' },
        separator,
        quit,
      ],
    },
  ];
  const [top] = drawMenu(menu);
  const items = top?.kind === 'submenu' ? top.items : [];
  expect(items.map((item) => (item.kind === 'action' ? item.label : item.kind))).toEqual([
    'Hide Kestrelbay',
    'separator',
    'Quit',
  ]);
  // Quit is third in the drawn list, yet its id is `/0/6`, counted in the source menu with the
  // dropped entries.
  const last = items.at(-1);
  expect(last?.kind === 'action' && findMenuItem(menu, last.id)).toBe(quit);
});
