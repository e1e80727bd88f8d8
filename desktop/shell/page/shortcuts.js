/**
 * Writes shortcuts such as `CmdOrCtrl+Shift+N` for the user to read (`⌘⇧N` on a Mac,
 * `Ctrl+Shift+N` elsewhere) and compares them with key events.
 */
const MAC_SIGNS = { CmdOrCtrl: '⌘', Cmd: '⌘', Ctrl: '⌃', Alt: '⌥', Shift: '⇧', Plus: '+' };
const SIGNS = { CmdOrCtrl: 'Ctrl', Plus: '+' };

/** `CmdOrCtrl+N` as the user's system writes it. */
export function formatShortcut(shortcut, isMac) {
  const signs = isMac ? MAC_SIGNS : SIGNS;
  return shortcut
    .split('+')
    .map((key) => signs[key] ?? key)
    .join(isMac ? '' : '+');
}

/**
 * Modifiers must agree exactly: `CmdOrCtrl+N` does not match while Shift is held too, nor on a Mac
 * while Ctrl is held instead of Cmd.
 */
export function matchesShortcut(event, shortcut, isMac) {
  const keys = shortcut.split('+');
  const has = (...names) => names.some((name) => keys.includes(name));
  return (
    keys.at(-1).toLowerCase() === event.key?.toLowerCase() &&
    event.ctrlKey === has('Ctrl', ...(isMac ? [] : ['CmdOrCtrl'])) &&
    event.metaKey === has('Cmd', ...(isMac ? ['CmdOrCtrl'] : [])) &&
    event.shiftKey === has('Shift') &&
    event.altKey === has('Alt')
  );
}
