/*
 * Draws the switch that decides whether the Lumora chat opens on startup. Its position comes from
 * the settings prop, and a change goes out through saveSetting; switching on first drops the
 * stored mark that the chat was closed.
 */
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import { Switch } from '#lib/ui/switch.js';
import { forget, STORAGE_KEYS } from '#lib/window/storage.js';
import { saveSetting } from './save-setting.js';
import type { ShownSettings } from './settings-state.js';

export function LumoraSection({ settings }: { settings: ShownSettings }) {
  return (
    <Card title="Lumora">
      <Switch
        label="Open the Lumora chat when the app starts."
        hint={
          <>
            The Global Lumora chat pops up on startup so it's always one glance away. You can also open it
            anytime with the Lumora button in the top bar or <Code>Ctrl+H</Code>. Until an API key is added
            under API Providers, or a local model is set as hers, the chat opens in a disabled state with
            setup guidance.
          </>
        }
        isOn={settings.lumoraChatOpenOnStartup}
        onChange={(lumoraChatOpenOnStartup) => {
          // Else it would stay closed, as it was left.
          if (lumoraChatOpenOnStartup) forget(STORAGE_KEYS.lumoraChatClosed);
          // The promise is deliberately not awaited: telling how the save ended is saveSetting's
          // part, and the switch follows the settings prop.
          void saveSetting(
            { lumoraChatOpenOnStartup },
            { success: `Lumora chat will ${lumoraChatOpenOnStartup ? 'open' : 'stay closed'} on startup` },
          );
        }}
      />
    </Card>
  );
}
