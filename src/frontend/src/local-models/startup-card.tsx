/*
 * A card with one switch that shows a change before it is saved. The new value goes to the parent
 * through `show`, then to the server; if the request fails, the earlier status is shown again and
 * the reason is told through `notify`. The card has no state of its own, so the switch follows
 * whatever `status` the parent passes down.
 */
import type { LocalModelStatus } from '../../../shared/models/local-models.js';
import { errorMessage } from '../../../shared/records.js';
import { sendJson } from '../lib/api.js';
import { Card } from '../lib/ui/card.js';
import { Switch } from '../lib/ui/switch.js';
import type { Notify } from './notify.js';
import type { LocalModels } from './use-local-models.js';

type StartupCardProps = {
  status: LocalModelStatus;
  show: (change: LocalModels) => void;
  notify: Notify;
};

export function StartupCard({ status, show, notify }: StartupCardProps) {
  const change = async (loadLocalModelOnStartup: boolean) => {
    show({ status: { ...status, loadLocalModelOnStartup } });
    try {
      await sendJson('POST', '/api/settings', { loadLocalModelOnStartup });
    } catch (error) {
      // `status` is still the object from the render in which the switch was flipped, because
      // `show` got a copy. Off, flipped on and refused therefore ends at off again.
      show({ status });
      notify('error', `Failed to save setting: ${errorMessage(error)}`);
    }
  };

  return (
    <Card>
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
    </Card>
  );
}
