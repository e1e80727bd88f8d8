/*
 * Shows a tray icon by registering with the desktop's notification area over the message bus and
 * then answering what the area asks. `show` connects, subscribes to changes of the area's owner
 * and registers; `watchForArea` registers again whenever a new owner appears. Incoming calls go
 * through `answer`, which passes those for the menu's path on to the menu and serves the icon's
 * properties and clicks itself. `bus` stays null until the connection stands, and what needs it
 * does nothing before.
 */
import { basename, dirname, extname } from 'node:path';
import type { ShellMenuItem, ShellTray } from '../desktop-shell.js';
import { type BusAnswer, type BusMessage, connectToBus, type MessageBus } from './message-bus.js';
import { createTrayMenu, MENU_PATH } from './tray-menu.js';

const ITEM = { path: '/StatusNotifierItem', interface: 'org.kde.StatusNotifierItem' };
const WATCHER = {
  destination: 'org.kde.StatusNotifierWatcher',
  path: '/StatusNotifierWatcher',
  interface: 'org.kde.StatusNotifierWatcher',
};
const NOTHING: BusAnswer = { signature: '', values: [] };

type TrayOptions = { icon: string; tooltip: string; address: string };

/**
 * An icon in the notification area of a Linux desktop. It appears as soon as there is such an area, and again when that
 * was started anew.
 */
export function createStatusNotifier({ icon, tooltip, address }: TrayOptions): ShellTray {
  const listeners: (() => void)[] = [];
  const menu = createTrayMenu({
    // Before the connection stands the signal is dropped, but the menu keeps its items and gives
    // them out when asked for its layout.
    onChanged: (signal) => bus?.emit(signal.source, signal.member, signal.content),
  });
  let bus: MessageBus | null = null;
  let isShown = false;
  let isDestroyed = false;
  // A desktop without a message bus has no tray either, and the application can do without.
  show().catch(() => {});

  async function show(): Promise<void> {
    const connected = await connectToBus({ address, methods: answer, onSignal: watchForArea });
    // `destroy` may have run while the connection was being made and had no bus to close then.
    if (isDestroyed) connected.close();
    else bus = connected;
    // Subscribing comes before registering, or an area that starts in between would be missed. If
    // there is none yet, `register` fails, but the subscription stays and `watchForArea` tries
    // again.
    await connected.subscribe(
      `type='signal',interface='org.freedesktop.DBus',member='NameOwnerChanged',arg0='${WATCHER.destination}'`,
    );
    await register();
  }

  function watchForArea({ member, body }: BusMessage): void {
    // The body holds the name, its old owner and its new one, which is empty when the area has
    // gone.
    const [, , newOwner] = body;
    if (member !== 'NameOwnerChanged') return;
    // Whatever changed, the old registration is void; only a successful new one shows the icon
    // again.
    isShown = false;
    if (newOwner) register().catch(() => {});
  }

  async function register(): Promise<void> {
    if (!bus) return;
    await bus.call(WATCHER, 'RegisterStatusNotifierItem', { signature: 's', values: [bus.ownName] });
    isShown = true;
  }

  function answer(call: BusMessage): BusAnswer | undefined {
    if (call.path === MENU_PATH) return menu.answer(call);
    if (call.path !== ITEM.path) return undefined;
    if (call.member === 'GetAll') return { signature: 'a{sv}', values: [Object.entries(describe())] };
    if (call.member === 'Get') {
      // The body names the interface first and the property second. An unknown property ends as an
      // error for the caller.
      const property = describe()[String(call.body[1])];
      return property && { signature: 'v', values: [property] };
    }
    // The area tells of one click, never of two.
    if (call.member === 'Activate') for (const listener of listeners) listener();
    // `Activate` ends here too. Other members of the icon's interface get an empty answer, those
    // of foreign interfaces an error.
    return call.interface === ITEM.interface ? NOTHING : undefined;
  }

  // Each value carries its type, as `a{sv}` and `Get` need it. An icon at `/app/assets/icon.ico`
  // becomes the name `icon` in the folder `/app/assets`.
  function describe(): Record<string, { signature: string; value: unknown }> {
    const text = (value: string) => ({ signature: 's', value });
    return {
      Category: text('ApplicationStatus'),
      Id: text(tooltip),
      Title: text(tooltip),
      Status: text('Active'),
      // The desktop takes the format that it likes best.
      IconName: text(basename(icon, extname(icon))),
      IconThemePath: text(dirname(icon)),
      ToolTip: { signature: '(sa(iiay)ss)', value: ['', [], tooltip, ''] },
      ItemIsMenu: { signature: 'b', value: 0 },
      Menu: { signature: 'o', value: MENU_PATH },
    };
  }

  return {
    isShown: () => isShown,
    setMenu: (items: ShellMenuItem[]) => menu.setItems(items),
    onDoubleClick: (listener) => void listeners.push(listener),
    destroy() {
      isDestroyed = true;
      bus?.close();
    },
  };
}
