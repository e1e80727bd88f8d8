import { useState } from 'react';
import { readStored, STORAGE_KEYS, store } from '../../../lib/storage.js';
import { raise } from '../../../lib/window-events.js';
import { useBarVisibility } from '../bars/use-bar-visibility.js';
import { describeWorkMode, useWorkMode } from '../work-mode/work-mode.js';
import { LabeledToggle } from './labeled-toggle.js';

export type TopBarSwitchesProps = { followModeEnabled?: boolean; onToggleFollowMode?: () => void };

export function TopBarSwitches({ followModeEnabled = false, onToggleFollowMode }: TopBarSwitchesProps) {
  const [isWorkMode, setWorkMode] = useWorkMode();
  const isPaletteVisible = useBarVisibility('kestrelbay:toggle-toolsbar');
  const isModelBarVisible = useBarVisibility('kestrelbay:toggle-modelbar');
  const [isAutoMemo, setIsAutoMemo] = useState(() => readStored(STORAGE_KEYS.autoMemo) === 'true');

  function changeAutoMemo(enabled: boolean): void {
    setIsAutoMemo(enabled);
    store(STORAGE_KEYS.autoMemo, String(enabled));
  }

  return (
    <fieldset className="flex shrink-0 items-center">
      <legend className="float-left mr-1 text-ink-faint text-xs max-[75rem]:hidden">Toggles:</legend>
      <LabeledToggle
        label="Work Mode"
        on={isWorkMode}
        onChange={setWorkMode}
        title={describeWorkMode(isWorkMode)}
      />
      <LabeledToggle
        label="Node Menu"
        on={isPaletteVisible}
        onChange={(visible) => raise('kestrelbay:toggle-toolsbar', { visible })}
        title="Show or hide the node-creation toolbar at the bottom of the canvas."
      />
      <LabeledToggle
        label="Model Selection"
        on={isModelBarVisible}
        onChange={(visible) => raise('kestrelbay:toggle-modelbar', { visible })}
        title="Show or hide the per-provider model selector bar."
      />
      {onToggleFollowMode && (
        <LabeledToggle
          label="Follow Mode"
          on={followModeEnabled}
          onChange={onToggleFollowMode}
          title="When enabled, the canvas viewport auto-tracks active nodes."
        />
      )}
      <LabeledToggle
        label="Auto-Memo"
        on={isAutoMemo}
        onChange={changeAutoMemo}
        title="When enabled, long conversation chains are automatically condensed into a memo node when they approach the token threshold. Upstream nodes are bypassed but kept in the graph."
      />
    </fieldset>
  );
}
