/*
 * Answers the desktop's questions about a tray menu and passes clicks on to the items. The items
 * are numbered by position, starting at 1, and every answer and event relies on that numbering.
 * `setItems` replaces the list, raises `revision` and announces the change through `onChanged`,
 * whereupon the desktop can fetch the new layout with `GetLayout`.
 */
import type { ShellMenuItem } from '../desktop-shell.js';
import type { BusAnswer, BusMessage } from './message-bus.js';

export const MENU_PATH = '/MenuBar';

const INTERFACE = 'com.canonical.dbusmenu';

type MenuSignal = { source: { path: string; interface: string }; member: string; content: BusAnswer };
type Property = [name: string, value: { signature: string; value: unknown }];

/** The flat menu of a tray icon, as the desktop asks for it. Number 0 is the menu itself, 1 its first item. */
export function createTrayMenu({ onChanged }: { onChanged: (signal: MenuSignal) => void }) {
  let items: ShellMenuItem[] = [];
  let revision = 1;

  function answer({ interface: name, member, body }: BusMessage): BusAnswer | undefined {
    // This call belongs to the general interface for properties, so it must come before the check
    // of the interface below, which would refuse it.
    if (member === 'GetAll')
      return { signature: 'a{sv}', values: [[['Version', { signature: 'u', value: 3 }]]] };
    if (name !== INTERFACE) return undefined;
    switch (member) {
      case 'GetLayout':
        return { signature: 'u(ia{sv}av)', values: [revision, describeMenu()] };
      case 'GetGroupProperties': {
        const wanted = body[0] as number[];
        const known = items.map((item, index) => [index + 1, describe(item)] as const);
        // An empty list of numbers asks for all items.
        const asked = known.filter(([id]) => wanted.length === 0 || wanted.includes(id));
        return { signature: 'a(ia{sv})', values: [asked] };
      }
      case 'Event':
        handleEvent(body);
        return { signature: '', values: [] };
      case 'EventGroup':
        for (const event of body[0] as unknown[][]) handleEvent(event);
        return { signature: 'ai', values: [[]] };
      case 'AboutToShow':
        return { signature: 'b', values: [0] };
      case 'AboutToShowGroup':
        return { signature: 'aiai', values: [[], []] };
      default:
        return undefined;
    }
  }

  function describeMenu(): unknown[] {
    // Each child is wrapped as a variant because the layout's type ends in `av`. Its own list of
    // children stays empty, as the menu is flat.
    const children = items.map((item, index) => ({
      signature: '(ia{sv}av)',
      value: [index + 1, describe(item), []],
    }));
    return [0, [['children-display', { signature: 's', value: 'submenu' }]], children];
  }

  function handleEvent([id, event]: unknown[]): void {
    // Number 3 means `items[2]`. Number 0, a number beyond the list and an item without `click`
    // all do nothing.
    if (event === 'clicked') items[Number(id) - 1]?.click?.();
  }

  return {
    answer,
    setItems(changed: ShellMenuItem[]): void {
      items = changed;
      // Raised before the signal goes out, so that the signal and a later `GetLayout` name the
      // same revision.
      revision += 1;
      // The 0 names the menu itself as what changed, hence the whole layout.
      const content = { signature: 'ui', values: [revision, 0] };
      onChanged({ source: { path: MENU_PATH, interface: INTERFACE }, member: 'LayoutUpdated', content });
    },
  };
}

function describe({ type, label = '', enabled = true }: ShellMenuItem): Property[] {
  // A separator tells nothing but its type; a label or `enabled` set on it is left out.
  if (type === 'separator') return [['type', { signature: 's', value: 'separator' }]];
  return [
    // A single underscore would mark the key that chooses the item.
    ['label', { signature: 's', value: label.replaceAll('_', '__') }],
    ['enabled', { signature: 'b', value: Number(enabled) }],
  ];
}
