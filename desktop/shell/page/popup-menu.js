/*
 * Shows one menu at a time where the last right click fell and passes the chosen item on. A
 * capturing listener keeps that spot, and `show` places the list there later. Choosing, Escape or
 * a press outside empties the overlay and returns focus.
 */
import { createMenuList, focusItem, MENU_STYLE } from './menu-list.js';
import { createOverlay } from './overlay.js';

/** Menus that open where the user last clicked with the right button. */
export function createPopupMenu({ isMac, canRun, onChoose }) {
  const root = createOverlay(`${MENU_STYLE} [role='menu'] { position: fixed; }`);
  let place = { x: 0, y: 0 };
  let focusBefore = null;

  function close() {
    // Presses outside arrive with no menu open too, and must not pull focus back to an old
    // element.
    if (root.childElementCount === 0) return;
    root.replaceChildren();
    focusBefore?.focus();
  }

  function choose(item) {
    close();
    onChoose(item);
  }

  function show(items) {
    close();
    focusBefore = document.activeElement;
    const menu = createMenuList(items, { isMac, canRun, onChoose: choose });
    root.append(menu);
    // A menu has a width only once appended. With a window of 1000 and a menu of 200, a click at
    // 900 gives 800.
    menu.style.left = `${Math.max(0, Math.min(place.x, window.innerWidth - menu.offsetWidth))}px`;
    menu.style.top = `${Math.max(0, Math.min(place.y, window.innerHeight - menu.offsetHeight))}px`;
    focusItem(menu, 0);
  }

  const rememberPlace = ({ clientX, clientY }) => {
    place = { x: clientX, y: clientY };
  };
  window.addEventListener('contextmenu', rememberPlace, { capture: true });
  window.addEventListener('pointerdown', (event) => event.composedPath().includes(root) || close());
  window.addEventListener('keydown', (event) => event.key === 'Escape' && close());

  return { show };
}
