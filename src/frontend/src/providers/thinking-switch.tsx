import { attempt } from '#lib/server/use-attempts.js';
import { saveSettings, useSettings } from '#lib/settings/settings.js';
import { More } from '#lib/ui/more.js';
import { Switch } from '#lib/ui/switch.js';

export function ThinkingSwitch() {
  const { data: settings } = useSettings();
  const change = (anthropicShowThinking: boolean) =>
    attempt('This was not saved', () => saveSettings({ anthropicShowThinking }));

  return (
    <div className="mt-1 border-line border-t pt-3">
      <Switch
        label="Show model thinking"
        isOn={settings?.anthropicShowThinking ?? false}
        disabled={!settings}
        onChange={change}
      />
      <div className="mt-1">
        <More label="What it shows and costs">
          Streams Claude's summarized reasoning into the Global Lumora chat and canvas Claude replies as a
          collapsible block. On Claude Fable this costs nothing extra: it already thinks on every reply, and
          summaries are not billed. On Opus 4.6+ and Sonnet 4.6 it <span className="text-sun">enables</span>{' '}
          adaptive thinking, which adds output-token cost and some latency. No effect on older models.
        </More>
      </div>
    </div>
  );
}
