/*
 * Builds the list of one menu from drawn items; the caller places and removes it. A click on a
 * usable item hands it to `onChoose`. Arrow keys, Home and End move the focus among the buttons,
 * while other keys pass on to whatever contains the list.
 */
import { createElement } from './overlay.js';
import { formatShortcut } from './shortcuts.js';

/** In rem: it grows with the text size that somebody has chosen in their system or browser. */
export const MENU_STYLE = `
  :host { all: initial; }
  [role='menu'], [role='menubar'] { font: 0.8125rem/1.25rem 'Inter Variable', system-ui, sans-serif; color: #b4bfd1; }
  [role='menu'] {
    position: absolute; min-width: 13rem; padding: 0.25rem; z-index: 2147483000; box-sizing: border-box;
    max-height: calc(100vh - 1.75rem); overflow-y: auto;
    background: #172033; border: 1px solid #46546f; border-radius: 6px; box-shadow: 0 12px 32px rgb(0 0 0 / 0.45);
  }
  button {
    display: flex; justify-content: space-between; gap: 2rem; padding: 0.25rem 0.5rem; border: 0; border-radius: 4px;
    font: inherit; color: inherit; background: none; white-space: nowrap; cursor: default;
  }
  [role='menu'] button { width: 100%; }
  button:hover, button:focus, button[aria-expanded='true'] { background: #2b3750; color: #e7ecf5; outline: none; }
  button:focus-visible { outline: 2px solid #fbbf24; outline-offset: -2px; }
  button[aria-disabled='true'] { background: none; color: #8e9bb2; }
  [role='separator'] { height: 1px; margin: 0.25rem 0; background: #2b3750; }
  kbd { font: inherit; color: #8e9bb2; }
  @media (forced-colors: active) { button[aria-disabled='true'], button[aria-disabled='true'] kbd { color: GrayText; } }
`;

/** A list of menu items, with the arrow keys. */
export function createMenuList(items, { isMac, canRun, onChoose }) {
  const menu = createElement('div', { role: 'menu' }, ...items.map(createItem));

  function createItem(item) {
    if (item.kind === 'separator') return createElement('div', { role: 'separator' });
    const keys = createElement('kbd', {}, formatShortcut(item.shortcut, isMac));
    const isUsable = item.isEnabled && canRun(item);
    // Only marked as disabled: a button that really is could not take the focus, and the arrow
    // keys would get stuck before it. The click handler therefore checks `isUsable` itself.
    const attributes = { role: 'menuitem', tabindex: '-1', 'aria-disabled': String(!isUsable) };
    const button = createElement('button', attributes, item.label, keys);
    keepPageFocus(button);
    button.addEventListener('click', () => isUsable && onChoose(item));
    return button;
  }

  menu.addEventListener('keydown', (event) => {
    // Separators are no buttons, so the arrows pass over them.
    const buttons = [...menu.querySelectorAll('button')];
    // Inside an overlay the document names only the host as focused; the list's own root knows the
    // button.
    const current = buttons.indexOf(menu.getRootNode().activeElement);
    const next = { ArrowDown: current + 1, ArrowUp: current - 1, Home: 0, End: -1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    // Otherwise the menu bar would take ArrowDown as a wish to open the menu again.
    event.stopPropagation();
    focusItem(menu, next);
  });
  return menu;
}

/**
 * Indexes wrap around: of five buttons, 5 gives the first and -1 the last. Without buttons the
 * remainder is NaN, `at` finds nothing, and the focus stays.
 */
export function focusItem(menu, index) {
  const buttons = [...menu.querySelectorAll('button')];
  buttons.at(index % buttons.length)?.focus();
}

/** While the mouse chooses, the page keeps the keyboard and with it the selection that "Copy" is about. */
export function keepPageFocus(button) {
  button.addEventListener('mousedown', (event) => event.preventDefault());
}
