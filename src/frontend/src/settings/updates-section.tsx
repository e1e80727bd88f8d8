import { RefreshCw } from 'lucide-react';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Code } from '#lib/ui/code.js';
import { More } from '#lib/ui/more.js';
import { Switch } from '#lib/ui/switch.js';
import { UPDATE_FEED_URL } from '#shared/application/update-feed.js';
import { saveSetting } from './save-setting.js';
import type { ShownSettings } from './settings-state.js';
import { useUpdates } from './use-updates.js';

export function UpdatesSection({ settings }: { settings: ShownSettings }) {
  const { version, updates, isChecking, checkNow } = useUpdates();
  const known = [
    version && `Current: v${version}`,
    updates.available &&
      `Update v${updates.available.version} available — see notification bell to view the download page`,
    updates.error && `Last check failed: ${updates.error}`,
  ].filter(Boolean);

  return (
    <Card title="Updates">
      <div className="flex flex-col gap-5">
        <Switch
          label="Automatically check for updates in the background (every 4 hours)."
          hint="Updates are never downloaded or installed automatically. When disabled, Check now also makes no request; re-enable checks first."
          isOn={settings.autoUpdateEnabled}
          onChange={(autoUpdateEnabled) =>
            saveSetting(
              { autoUpdateEnabled },
              { success: `Automatic update checks ${autoUpdateEnabled ? 'enabled' : 'disabled'}` },
            )
          }
        />
        <div className="flex items-center gap-3">
          <Button onClick={checkNow} disabled={isChecking}>
            <RefreshCw className={isChecking ? 'animate-spin' : undefined} />
            Check now
          </Button>
          <p role="status" className="text-ink-faint text-xs">
            {known.join(' · ')}
          </p>
        </div>
        <RequestDescription />
      </div>
    </Card>
  );
}

/** All that a check sends, and who can see it. */
function RequestDescription() {
  return (
    <More label="What is sent">
      When enabled, Kestrelbay sends a bodyless GET request to <Code>{UPDATE_FEED_URL}</Code> every four
      hours. Its exact headers are <Code>Host: {new URL(UPDATE_FEED_URL).host}</Code>,{' '}
      <Code>Accept: text/yaml</Code>, <Code>Connection: close</Code> — no version, OS, CPU architecture,
      cookies, authorization, stable identifier, personal data, usage data, or request body. Kestrelbay uses
      DNS to resolve the host and connects to a resolved destination IP address; your DNS resolver can see the
      domain, the metadata server/CDN sees the connecting client's public/source IP, and your network provider
      can see the source and destination IP addresses. This client keeps the local update-check setting,
      last-check timestamp, and last-seen installed version, not request headers or bodies; ordinary DNS, CDN,
      network, and server request logs may retain that request information, including the connecting client's
      public/source IP, under their own policies.
    </More>
  );
}
