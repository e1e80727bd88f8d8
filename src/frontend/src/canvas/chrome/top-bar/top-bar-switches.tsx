/*
 * Gathers the canvas switches into one menu. Each is described once, by label, state, change
 * handler and explanation, and the menu entries are derived from that list. Work Mode and the two
 * bars take their state from hooks, Follow Mode from the parent, and Auto-Memo keeps its own here.
 */
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { Menu } from '#lib/ui/menu.js';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import { raise } from '#lib/window/window-events.js';
import { useBarVisibility } from '../bars/use-bar-visibility.js';
import { describeWorkMode, useWorkMode } from '../work-mode/work-mode.js';

export type TopBarSwitchesProps = { followModeEnabled?: boolean; onToggleFollowMode?: () => void };

/** How the canvas behaves, and which bars lie over it. */
export function TopBarSwitches({ followModeEnabled = false, onToggleFollowMode }: TopBarSwitchesProps) {
  const [isWorkMode, setWorkMode] = useWorkMode();
  const isPaletteVisible = useBarVisibility('kestrelbay:toggle-toolsbar');
  const isModelBarVisible = useBarVisibility('kestrelbay:toggle-modelbar');
  // Storage is read on the first render only. Just the text 'true' counts as on, so a missing
  // value means off.
  const [isAutoMemo, setIsAutoMemo] = useState(() => readStored(STORAGE_KEYS.autoMemo) === 'true');

  // The value is stored before the event goes out, so a listener that reads storage finds the new
  // one.
  function changeAutoMemo(enabled: boolean): void {
    setIsAutoMemo(enabled);
    store(STORAGE_KEYS.autoMemo, String(enabled));
    raise('kestrelbay:auto-memo-toggle', { enabled });
  }

  const switches = [
    {
      label: 'Work Mode',
      on: isWorkMode,
      onChange: setWorkMode,
      title: describeWorkMode(isWorkMode),
    },
    {
      label: 'Node Menu',
      on: isPaletteVisible,
      // This only asks for the change; the state shown comes from `useBarVisibility` above, which
      // is given the same event name, so the two names must change together.
      onChange: (visible: boolean) => raise('kestrelbay:toggle-toolsbar', { visible }),
      title: 'Show or hide the node-creation toolbar at the bottom of the canvas.',
    },
    {
      label: 'Model Selection',
      on: isModelBarVisible,
      onChange: (visible: boolean) => raise('kestrelbay:toggle-modelbar', { visible }),
      title: 'Show or hide the per-provider model selector bar.',
    },
    ...(onToggleFollowMode
      ? [
          {
            label: 'Follow Mode',
            on: followModeEnabled,
            onChange: onToggleFollowMode,
            title: 'When enabled, the canvas viewport auto-tracks active nodes.',
          },
        ]
      : []),
    {
      label: 'Auto-Memo',
      on: isAutoMemo,
      onChange: changeAutoMemo,
      title:
        'When enabled, long conversation chains are automatically condensed into a memo node when they approach the token threshold. Upstream nodes are bypassed but kept in the graph.',
    },
  ];

  return (
    <Menu
      trigger={
        <Button look="quiet" size="small">
          Toggles
          {/* It changes what models are told, so it shows from outside. */}
          {isWorkMode && <span className="text-sun">Work Mode</span>}
          <ChevronDown className="text-ink-faint" />
        </Button>
      }
      entries={switches.map(({ label, on, onChange, title }) => ({
        label,
        title,
        isCurrent: on,
        shortcut: on ? 'On' : 'Off',
        // Handlers get the wanted state: a switch that is off calls `onChange(true)`. Follow
        // Mode's handler takes no argument, so there the parent works out the new state itself.
        onSelect: () => onChange(!on),
      }))}
    />
  );
}
