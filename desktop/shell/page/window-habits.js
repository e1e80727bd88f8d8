import { report } from './connection.js';

/**
 * Makes a browser's window behave as the application's own: closing it asks the application first, links lead to the
 * system's browser, and the browser's menu appears only where it helps with text.
 */
export function adoptWindowHabits() {
  askBeforeClosing();
  handOutLinks();
  limitBrowserMenu();
}

export function reloadPage() {
  window.location.reload();
}

/** Fetches the page's own files anew before it loads again. */
export async function reloadEverything() {
  const kinds = ['script', 'link', 'css', 'img'];
  const files = performance
    .getEntriesByType('resource')
    .filter(({ name, initiatorType }) => kinds.includes(initiatorType) && name.startsWith(window.origin));
  await Promise.allSettled(files.map(({ name }) => fetch(name, { cache: 'reload' })));
  reloadPage();
}

/**
 * A held-back unload reaches the shell, which decides about the window. What the page starts itself, such as a reload,
 * announces itself and goes ahead.
 */
function askBeforeClosing() {
  let isLeaving = false;
  window.navigation.addEventListener('navigate', () => {
    isLeaving = true;
    setTimeout(() => {
      isLeaving = false;
    });
  });
  window.addEventListener('beforeunload', (event) => {
    if (!isLeaving) event.preventDefault();
  });
  window.addEventListener('keydown', (event) => {
    const isReload =
      event.key === 'F5' || ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'r');
    if (!isReload || event.altKey || event.defaultPrevented) return;
    // The browser's own reload does not announce itself.
    event.preventDefault();
    if (event.shiftKey) reloadEverything();
    else reloadPage();
  });
}

function handOutLinks() {
  window.open = (url) => {
    report('open', { url: new URL(url ?? '', document.baseURI).href });
    return null;
  };
  for (const type of ['click', 'auxclick']) {
    window.addEventListener(type, (event) => {
      const link = event.composedPath().find((element) => element instanceof HTMLAnchorElement);
      const wantsWindow =
        link?.target === '_blank' || event.ctrlKey || event.metaKey || event.shiftKey || event.button === 1;
      const isOpened = link?.href && !link.hasAttribute('download') && event.button !== 2;
      if (!isOpened || !wantsWindow || event.defaultPrevented) return;
      event.preventDefault();
      report('open', { url: link.href });
    });
  }
}

function limitBrowserMenu() {
  window.addEventListener('contextmenu', (event) => {
    const target = event.composedPath()[0];
    const isText = target.isContentEditable || target.matches?.('input, textarea');
    if (!isText && window.getSelection().isCollapsed) event.preventDefault();
  });
}
