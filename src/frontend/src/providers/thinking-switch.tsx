import { errorMessage } from '../../../shared/unknown-values.js';
import { saveSettings, useSettings } from '../lib/settings.js';
import { showToast } from '../lib/toast.js';
import { Switch } from '../lib/ui/switch.js';

export function ThinkingSwitch() {
  const { data: settings } = useSettings();
  const change = (anthropicShowThinking: boolean) =>
    saveSettings({ anthropicShowThinking }).catch((error) => showToast(errorMessage(error), 5000));

  return (
    <div className="mt-1 border-line border-t pt-3">
      <Switch
        label="Show model thinking"
        hint={
          <>
            Streams Claude's summarized reasoning into the Global Lumora chat and canvas Claude replies as a
            collapsible block. On Claude Fable this costs nothing extra: it already thinks on every reply, and
            summaries are not billed. On Opus 4.6+ and Sonnet 4.6 it <span className="text-sun">enables</span>{' '}
            adaptive thinking, which adds output-token cost and some latency. No effect on older models.
          </>
        }
        isOn={settings?.anthropicShowThinking ?? false}
        disabled={!settings}
        onChange={change}
      />
    </div>
  );
}
