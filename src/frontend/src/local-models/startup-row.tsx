/*
 * A list row with one switch, which saves through the shared helpers instead of callbacks from a
 * parent. The change is handed to `saveShown` under STATUS_PATH, the same path from which
 * `useLocalModels` reads the status, and `attempt` gets the words for a failure.
 */
import { saveShown } from '#lib/server/save-shown.js';
import { attempt } from '#lib/server/use-attempts.js';
import { saveSettings } from '#lib/settings/settings.js';
import { Switch } from '#lib/ui/switch.js';
import type { LocalModelStatus } from '#shared/models/local-models.js';
import { STATUS_PATH } from './use-local-models.js';

export function StartupRow({ status }: { status: LocalModelStatus }) {
  const change = (loadLocalModelOnStartup: boolean) => {
    // One object serves both as the change to show and as the settings to save, so the two cannot
    // differ.
    const changed = { loadLocalModelOnStartup };
    // Nothing waits for the result here: the switch takes its position from `status` alone.
    void attempt('Failed to save setting', () =>
      saveShown<LocalModelStatus>(STATUS_PATH, changed, () => saveSettings(changed)),
    );
  };

  return (
    <li className="py-3 pr-3 pl-9">
      <Switch
        label="Load my local model on startup"
        hint="Pre-loads your configured local model (Lumora or background-processing model) when the app launches, so scheduled tasks and local Lumora are ready immediately instead of falling back to a cloud model while a lazy load races to finish. Uses a few GB of RAM/VRAM while loaded. Recommended if you use a local model for anything recurring or primary — whether background tasks or as Lumora."
        title={
          status.loadLocalModelOnStartup
            ? 'On — local model loads at startup'
            : 'Off — local model loads on first use'
        }
        isOn={status.loadLocalModelOnStartup}
        onChange={change}
      />
    </li>
  );
}
