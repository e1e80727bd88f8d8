/*
 * Connects a window's page with the shell that runs it. Messages from the shell arrive through
 * `listen`: those on the shell's own channels change menus, ask questions or move the page, and
 * all others go to the subscriptions. In the other direction, `report` carries chosen menu items
 * and the state of the window. The menu bar, the popup menu and the shell's shortcuts share
 * `choose`, which decides whether an item runs here or is reported.
 */
import { installBridge } from './bridge.js';
import { copyForShell } from './clipboard.js';
import { comeBack } from './come-back.js';
import { createSubscriptions, report } from './connection.js';
import { createDialogs } from './dialogs.js';
import { followTopic, listen } from './events.js';
import { finishWork } from './last-work.js';
import { createMenuBar } from './menu-bar.js';
import { runRole } from './menu-roles.js';
import { onNewerPageKey } from './page-key.js';
import { createPopupMenu } from './popup-menu.js';
import { matchesShortcut } from './shortcuts.js';
import { adoptWindowHabits } from './window-habits.js';

/** Makes the document that loads this script a window's page. */
export function start({ bridge, menu, isMac, isApplicationWindow }) {
  const subscriptions = createSubscriptions();
  if (bridge) installBridge(bridge, subscriptions, isApplicationWindow);
  // For the interface, so that it needs no second connection.
  Object.defineProperty(window, 'followTopic', { value: followTopic });
  if (isApplicationWindow) adoptWindowHabits();

  // Items whose `runBy` is not in this list fail `canRun`. In an ordinary browser tab that
  // concerns the ones for `window`.
  const runners = ['page', 'editing', 'shell', ...(isApplicationWindow ? ['window'] : [])];
  const menuOptions = { isMac, canRun: ({ runBy }) => runners.includes(runBy), onChoose: choose };
  const menuBar = createMenuBar(menuOptions);
  const popupMenu = createPopupMenu(menuOptions);
  const dialogs = createDialogs();
  const asked = new Set();
  // Kept for the key listener below, which so goes by the latest menu after every `shell:menu`.
  let menus = [];

  function showMenu(changed) {
    menus = changed;
    menuBar.show(changed);
  }
  showMenu(menu);

  function choose({ id, role, runBy }) {
    // An editing item runs in the page only in a browser tab; in the application's own window it
    // is reported by its id, like the shell's items.
    if (runBy === 'page' || (runBy === 'editing' && !isApplicationWindow)) runRole(role);
    else report('menu', { itemId: id });
  }

  const onShellMessage = {
    'shell:menu': showMenu,
    'shell:popup': popupMenu.show,
    'shell:ask': (id, question) => {
      // Whenever the connection opens again, all that has no answer yet is asked once more.
      if (asked.has(id)) return;
      // Noted before the question is handled, so that a repeat arriving while the user still
      // thinks opens no second dialog.
      asked.add(id);
      if (question.kind === 'copy') copyForShell(id, question);
      else if (question.kind === 'finish') finishWork(id);
      else if (question.kind === 'hidden-dialog') dialogs.askWhenHidden(id, question);
      else dialogs.ask(id, question);
    },
    'shell:withdraw': dialogs.withdraw,
    'shell:go': (url) => window.location.replace(url),
    'shell:come-back': async (appointment) => {
      // The next person may choose their profile at this very screen.
      hideContent();
      dialogs.tell('Kestrelbay starts anew', 'This tab goes on by itself in a moment.');
      if (await comeBack(appointment)) return;
      dialogs.tell(
        'Kestrelbay has closed',
        'When it runs again, its terminal shows the address under which it opens.',
      );
    },
  };
  listen((channel, payload) => {
    // Own properties only: a channel called `toString` would otherwise find an inherited function.
    // Handlers take the payload spread out as arguments, subscribers get it as one array.
    if (Object.hasOwn(onShellMessage, channel)) onShellMessage[channel](...payload);
    else subscriptions.emit(channel, payload);
  });

  onNewerPageKey(() => {
    hideContent();
    window.location.reload();
  });

  window.addEventListener('keydown', (event) => {
    const actions = menus
      .flatMap(({ items }) => items)
      .filter(({ runBy, shortcut }) => runBy === 'shell' && shortcut);
    const chosen = actions.find(({ shortcut }) => matchesShortcut(event, shortcut, isMac));
    // A disabled item, or a key that something in the page has already dealt with, keeps its usual
    // effect. Only the first item with a matching shortcut counts, even if a later one is enabled.
    if (!chosen?.isEnabled || event.defaultPrevented) return;
    event.preventDefault();
    choose(chosen);
  });

  function reportState() {
    // Not every browser tells where the usable area begins; the work area then starts at 0, 0.
    const { availLeft = 0, availTop = 0, availWidth, availHeight } = window.screen;
    report('state', {
      isFocused: document.hasFocus(),
      isHidden: document.visibilityState === 'hidden',
      userAgent: navigator.userAgent,
      workArea: { x: availLeft, y: availTop, width: availWidth, height: availHeight },
    });
  }
  for (const type of ['focus', 'blur']) window.addEventListener(type, reportState);
  document.addEventListener('visibilitychange', reportState);
  // Sent once without waiting for an event, so that the shell knows the state from the start.
  reportState();
}

/** Also while the browser asks whether to leave the page. */
function hideContent() {
  // Inline and important, this wins over any `display` that the page's style sheets set for the
  // body.
  document.body.style.setProperty('display', 'none', 'important');
}
