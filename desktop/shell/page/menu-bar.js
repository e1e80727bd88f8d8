/*
 * Draws the application's menus as a bar in an overlay and moves the keyboard between it and the
 * page. `show` builds a button for each menu, whose list exists only while it is open. `openTop`
 * marks the open menu and `focusBefore` the element that F10 took the keyboard from; closing
 * clears both.
 */
import { createMenuList, focusItem, keepPageFocus, MENU_STYLE } from './menu-list.js';
import { createElement, createOverlay, createSheet } from './overlay.js';

const BAR_STYLE = `
  [role='menubar'] {
    position: fixed; inset: 0 0 auto; z-index: 2147483000; height: 1.75rem; box-sizing: border-box;
    display: flex; align-items: center; padding: 0 0.25rem; background: #0d1422; border-bottom: 1px solid #2b3750;
  }
  .top { position: relative; }
  .top > button { padding: 0.125rem 0.5rem; }
  .top > [role='menu'] { top: 1.5625rem; left: 0; }
`;

/**
 * Makes room for the bar; pages are laid out in heights of per cent, so everything in them moves along. What covers the
 * whole window learns of it by the variable.
 */
const PAGE_STYLE = 'html { box-sizing: border-box; padding-top: 1.75rem; --menu-bar: 1.75rem; }';

/** The application's menus in a slim bar above the page. F10 takes the keyboard there. */
export function createMenuBar({ isMac, canRun, onChoose }) {
  const root = createOverlay(MENU_STYLE + BAR_STYLE);
  const bar = createElement('div', { role: 'menubar', 'aria-label': 'Application menu' });
  const pageStyle = createSheet(PAGE_STYLE);
  let openTop = null;
  let focusBefore = null;

  function show(menus) {
    // Comes first, while `openTop` still points into the bar: its buttons are about to be
    // replaced.
    close();
    bar.replaceChildren(...menus.map(createTop));
    const hasMenus = menus.length > 0;
    root.replaceChildren(...(hasMenus ? [bar] : []));
    // The page's own sheets stay, and without menus the room for the bar goes, too.
    const otherSheets = document.adoptedStyleSheets.filter((sheet) => sheet !== pageStyle);
    document.adoptedStyleSheets = hasMenus ? [...otherSheets, pageStyle] : otherSheets;
  }

  function createTop({ label, items }) {
    const attributes = {
      role: 'menuitem',
      tabindex: '-1',
      'aria-haspopup': 'menu',
      'aria-expanded': 'false',
    };
    const button = createElement('button', attributes, label);
    const top = createElement('div', { class: 'top' }, button);
    keepPageFocus(button);
    button.addEventListener('click', (event) => {
      // Enter and the space bar click, too, but without a mouse.
      const isByKeyboard = event.detail === 0;
      if (openTop === top && !isByKeyboard) close();
      else open(top, isByKeyboard);
    });
    // Once a menu is open, moving to another button switches to that one; with none open, hovering
    // does nothing.
    button.addEventListener('mouseenter', () => openTop && open(top));
    top.addEventListener('open', ({ detail }) => {
      // Made anew at each opening, so `canRun` is asked again each time.
      top.append(createMenuList(items, { isMac, canRun, onChoose: choose }));
      if (detail.takesFocus) focusItem(top.lastChild, 0);
    });
    return top;
  }

  function open(top, takesFocus = false) {
    closeList();
    openTop = top;
    top.firstChild.setAttribute('aria-expanded', 'true');
    top.dispatchEvent(new CustomEvent('open', { detail: { takesFocus } }));
  }

  function closeList() {
    openTop?.firstChild.setAttribute('aria-expanded', 'false');
    openTop?.querySelector('[role=menu]')?.remove();
    openTop = null;
  }

  function close() {
    closeList();
    focusBefore?.focus();
    focusBefore = null;
  }

  function choose(item) {
    // Closing comes first, since it gives the keyboard back to the element that a role such as
    // Copy is to act on.
    close();
    onChoose(item);
  }

  bar.addEventListener('keydown', (event) => {
    const tops = [...bar.children];
    const current = tops.findIndex((top) => top.contains(root.activeElement));
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key] ?? 0;
    // Wraps around: among three menus, left from the first gives -1, which `at` takes as the last,
    // and right from the last gives 3 % 3, the first.
    const target = tops.at((current + step) % tops.length);
    if (event.key === 'Escape') close();
    else if (event.key === 'ArrowDown' || (step && openTop)) open(target, true);
    else if (step) target.firstChild.focus();
    else return;
    event.preventDefault();
  });
  window.addEventListener('keydown', (event) => {
    // A menu that the mouse has opened leaves the keyboard to the page.
    if (event.key === 'Escape' && openTop) {
      close();
      event.preventDefault();
    }
    // Without menus the bar is not in the document, and F10 stays with the page.
    if (event.key !== 'F10' || event.shiftKey || !bar.isConnected) return;
    event.preventDefault();
    focusBefore = document.activeElement;
    bar.querySelector('button').focus();
  });
  // At the window, a target inside the overlay appears as its host, so the composed path has to
  // tell whether the press was in the bar.
  window.addEventListener(
    'pointerdown',
    (event) => openTop && !event.composedPath().includes(bar) && close(),
  );
  window.addEventListener('blur', () => openTop && close());

  return { show };
}
