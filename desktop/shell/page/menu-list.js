import { createElement } from './overlay.js';
import { formatShortcut } from './shortcuts.js';

export const MENU_STYLE = `
  :host { all: initial; }
  [role='menu'], [role='menubar'] { font: 13px/20px 'Inter Variable', system-ui, sans-serif; color: #b4bfd1; }
  [role='menu'] {
    position: absolute; min-width: 208px; padding: 4px; z-index: 2147483000; box-sizing: border-box;
    background: #172033; border: 1px solid #46546f; border-radius: 6px; box-shadow: 0 12px 32px rgb(0 0 0 / 0.45);
  }
  button {
    display: flex; justify-content: space-between; gap: 32px; padding: 4px 8px; border: 0; border-radius: 4px;
    font: inherit; color: inherit; background: none; white-space: nowrap; cursor: default;
  }
  [role='menu'] button { width: 100%; }
  button:hover, button:focus, button[aria-expanded='true'] { background: #2b3750; color: #e7ecf5; outline: none; }
  button:focus-visible { box-shadow: inset 0 0 0 2px #fbbf24; }
  button[aria-disabled='true'] { background: none; color: #8e9bb2; }
  [role='separator'] { height: 1px; margin: 4px 0; background: #2b3750; }
  kbd { font: inherit; color: #8e9bb2; }
`;

/** A list of menu items, with the arrow keys. */
export function createMenuList(items, { isMac, canRun, onChoose }) {
  const menu = createElement('div', { role: 'menu' }, ...items.map(createItem));

  function createItem(item) {
    if (item.kind === 'separator') return createElement('div', { role: 'separator' });
    const keys = createElement('kbd', {}, formatShortcut(item.shortcut, isMac));
    const isUsable = item.isEnabled && canRun(item);
    const attributes = { role: 'menuitem', tabindex: '-1', 'aria-disabled': String(!isUsable) };
    const button = createElement('button', attributes, item.label, keys);
    keepPageFocus(button);
    button.addEventListener('click', () => isUsable && onChoose(item));
    return button;
  }

  menu.addEventListener('keydown', (event) => {
    const buttons = [...menu.querySelectorAll('button')];
    const current = buttons.indexOf(menu.getRootNode().activeElement);
    const next = { ArrowDown: current + 1, ArrowUp: current - 1, Home: 0, End: -1 }[event.key];
    if (next === undefined) return;
    event.preventDefault();
    event.stopPropagation();
    focusItem(menu, next);
  });
  return menu;
}

export function focusItem(menu, index) {
  const buttons = [...menu.querySelectorAll('button')];
  buttons.at(index % buttons.length)?.focus();
}

/** While the mouse chooses, the page keeps the keyboard and with it the selection that "Copy" is about. */
export function keepPageFocus(button) {
  button.addEventListener('mousedown', (event) => event.preventDefault());
}
