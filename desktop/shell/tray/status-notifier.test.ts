/*
 * Runs the tray icon against a real `dbus-daemon`, with a second connection in the role of the
 * desktop's panel. The panel takes the name that the icon looks for, receives its registration,
 * and then reads properties, clicks and fetches the menu through the bus as a desktop would. The
 * steps build on each other: the registration yields the `destination` of all later calls, and the
 * panel's leaving at the end must hide the icon.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, onTestFinished, test, vi } from 'vitest';
import { findCommand } from '../system/find-program.js';
import { type BusMessage, connectToBus } from './message-bus.js';
import { createStatusNotifier } from './status-notifier.js';

const program = findCommand('dbus-daemon');

/** A message bus of its own, as every desktop session has one. */
async function startBus(): Promise<string> {
  const daemon = spawn(program!, ['--session', '--nofork', '--print-address']);
  // Ends the daemon even when an expectation fails halfway.
  onTestFinished(() => void daemon.kill());
  // The daemon prints its address once it can be reached, so waiting for this output also waits
  // for the start.
  const [address] = await once(daemon.stdout, 'data');
  return String(address).trim();
}

test.skipIf(!program)('the desktop finds the icon, draws its menu and tells of clicks', async () => {
  const address = await startBus();
  const onOpen = vi.fn();
  const onExit = vi.fn();
  const tray = createStatusNotifier({ icon: '/app/assets/icon.ico', tooltip: 'Kestrelbay', address });
  tray.onDoubleClick(onOpen);

  // The desktop's panel, which starts later than the application.
  const registered: string[] = [];
  const signals: BusMessage[] = [];
  const panel = await connectToBus({
    address,
    methods({ body }) {
      registered.push(String(body[0]));
      return { signature: '', values: [] };
    },
    onSignal: (signal) => void signals.push(signal),
  });
  // Without this the bus would not pass the signal on, and `signals` would stay empty.
  await panel.subscribe("member='LayoutUpdated'");
  const BUS = {
    destination: 'org.freedesktop.DBus',
    path: '/org/freedesktop/DBus',
    interface: 'org.freedesktop.DBus',
  };
  // The change of owner is what makes the icon register, as there was no panel when it first
  // tried.
  await panel.call(BUS, 'RequestName', { signature: 'su', values: ['org.kde.StatusNotifierWatcher', 0] });
  // Once or twice: the icon may just be looking for a panel when it hears of this one.
  const destination = await vi.waitUntil(() => registered[0]);
  // The registration reaches the panel before its answer reaches the icon, which counts as shown
  // only after that.
  await vi.waitUntil(tray.isShown);

  const item = { destination, path: '/StatusNotifierItem', interface: 'org.freedesktop.DBus.Properties' };
  const [properties] = await panel.call(item, 'GetAll', {
    signature: 's',
    values: ['org.kde.StatusNotifierItem'],
  });
  expect(Object.fromEntries(properties as [string, unknown][])).toMatchObject({
    IconName: 'icon',
    IconThemePath: '/app/assets',
    Title: 'Kestrelbay',
    Menu: '/MenuBar',
  });
  await panel.call({ ...item, interface: 'org.kde.StatusNotifierItem' }, 'Activate', {
    signature: 'ii',
    values: [0, 0],
  });
  // No waiting is needed: the listeners run before the answer to `Activate` is sent.
  expect(onOpen).toHaveBeenCalledTimes(1);

  tray.setMenu([{ label: 'Open_it' }, { type: 'separator' }, { label: 'Exit', click: onExit }]);
  await vi.waitFor(() => expect(signals.map(({ member }) => member)).toContain('LayoutUpdated'));
  const menu = { destination, path: '/MenuBar', interface: 'com.canonical.dbusmenu' };
  const [, layout] = await panel.call(menu, 'GetLayout', { signature: 'iias', values: [0, -1, []] });
  // Numbers follow the position, with the separator counted. The underscore comes back doubled,
  // and `enabled`, sent as 1, is read as true.
  expect(layout).toEqual([
    0,
    [['children-display', 'submenu']],
    [
      [
        1,
        [
          ['label', 'Open__it'],
          ['enabled', true],
        ],
        [],
      ],
      [2, [['type', 'separator']], []],
      [
        3,
        [
          ['label', 'Exit'],
          ['enabled', true],
        ],
        [],
      ],
    ],
  ]);
  // Number 3 is the exit item, because the separator holds number 2.
  const click = [3, 'clicked', { signature: 's', value: '' }, 0];
  await panel.call(menu, 'Event', { signature: 'isvu', values: click });
  expect(onExit).toHaveBeenCalledTimes(1);
  await expect(panel.call(menu, 'Unknown')).rejects.toThrow('UnknownMethod');

  panel.close();
  // The bus frees the panel's name when its connection ends and reports a change without a new
  // owner, which hides the icon.
  await vi.waitUntil(() => !tray.isShown());
  tray.destroy();
});
