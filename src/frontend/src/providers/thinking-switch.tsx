import { attempt } from '#lib/server/use-attempts.js';
import { saveSettings, useSettings } from '#lib/settings/settings.js';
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
      <details className="mt-1 text-ink-faint text-sm">
        <summary className="cursor-pointer text-ink-soft">What it shows and costs</summary>
        <p className="mt-1">
          Streams Claude's summarized reasoning into the Global Lumora chat and canvas Claude replies as a
          collapsible block. On Claude Fable this costs nothing extra: it already thinks on every reply, and
          summaries are not billed. On Opus 4.6+ and Sonnet 4.6 it <span className="text-sun">enables</span>{' '}
          adaptive thinking, which adds output-token cost and some latency. No effect on older models.
        </p>
      </details>
    </div>
  );
}
