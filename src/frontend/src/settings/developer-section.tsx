/*
 * Draws the settings card for developer logs, with the diagnostics panel below it. A flip of the
 * switch is passed to syncDevLogsFromSettings first and saved second, and a failed save takes the
 * first step back. The switch shows the value from the props, so it moves only when the settings
 * do.
 */
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import { More } from '#lib/ui/more.js';
import { Switch } from '#lib/ui/switch.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { syncDevLogsFromSettings } from '#lib/window/developer-logs.js';
import { DiagnosticsPanel } from './diagnostics-panel.js';
import { saveSetting } from './save-setting.js';
import type { ShownSettings } from './settings-state.js';

export function DeveloperSection({ settings }: { settings: ShownSettings }) {
  // Used only in the hint. Without a desktop bridge the comparison is with undefined, so the
  // second path is shown.
  const logFile =
    getDesktopBridge()?.platform === 'win32'
      ? 'C:\\Kestrelbay\\logs\\kestrelbay-debug.log'
      : '~/Kestrelbay/logs/kestrelbay-debug.log';

  const change = async (developerLogsEnabled: boolean) => {
    syncDevLogsFromSettings(developerLogsEnabled);
    const isSaved = await saveSetting(
      { developerLogsEnabled },
      { success: `Developer logs ${developerLogsEnabled ? 'enabled' : 'disabled'}` },
    );
    // A failed save comes back as false, not as an exception, so the undo hangs on the result. The
    // switch offers only the opposite of what is set, hence the negated value is the former one:
    // after a failed true, false is synced again.
    if (!isSaved) syncDevLogsFromSettings(!developerLogsEnabled);
  };

  return (
    <Card
      title="Developer"
      description="Verbose logging for bug reports and troubleshooting. Off by default."
    >
      <div className="flex flex-col gap-2">
        <Switch
          label="Enable developer logs."
          hint={
            <>
              When on, full verbose output goes to <Code>{logFile}</Code> and the browser DevTools console.
            </>
          }
          isOn={settings.developerLogsEnabled}
          onChange={change}
        />
        <More>
          When off, verbose entries stop; existing or minimal operational log files are not erased by this
          switch. Turn this on when reproducing a bug to report — restart the app after toggling so background
          components (MCP servers, etc.) pick up the change. Minimal operational and security logs may still
          remain in the logs directory, process-level crashes are captured by the system crash reporter, and
          UI errors continue to surface through normal error dialogs.
        </More>
      </div>
      <hr className="my-5 border-line" />
      <DiagnosticsPanel settings={settings} />
    </Card>
  );
}
