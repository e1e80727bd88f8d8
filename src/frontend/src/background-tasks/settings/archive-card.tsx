/*
 * Lets the user decide whether and when archived memories are deleted for good. Each change is
 * posted through usePostedSettings, and the preview asks the server how many memories the current
 * number of days would cover. That count is kept apart from the settings and holds only for the
 * number it was made with. Until the settings have arrived, the card shows a loading state or the
 * error.
 */
import { useState } from 'react';
import { sendJson } from '#lib/server/api.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { Notice } from '#lib/ui/notice.js';
import { NumberField } from '#lib/ui/number-field.js';
import { LoadingState } from '#lib/ui/states.js';
import { Switch } from '#lib/ui/switch.js';
import { openView } from '#lib/window/navigation.js';
import type { ArchivePurge } from '#shared/memory/archived-memories.js';
import type { PurgeSettings } from '#shared/memory/dream-cycle.js';
import { pluralOf } from '../runs/counts.js';
import { usePostedSettings } from './use-posted-settings.js';

/** What becomes of the memories that the Dream Cycle has set aside. */
export function ArchiveCard() {
  const { settings, error, change } = usePostedSettings<PurgeSettings>('/api/settings/archived-purge');
  // Null means not counted yet and hides the sentence, while a count of 0 is a real answer and is
  // shown.
  const [eligible, setEligible] = useState<number | null>(null);
  const { attempt, isRunning } = useAttempts();

  const count = () =>
    attempt('The archive could not be counted', async () => {
      // This is the same path that names the purge itself, so dryRun is what makes it a count. It
      // must stay true here, as the button promises only a preview.
      const answer = await sendJson<ArchivePurge>('POST', '/api/archived-memories/purge', {
        dryRun: true,
        retentionDays: settings?.retentionDays,
      });
      setEligible(answer.eligible);
    });

  return (
    <Card
      title="Archive"
      description="What the Dream Cycle has set aside."
      actions={
        <Button size="small" onClick={() => openView('archivedMemories')}>
          Open archive
        </Button>
      }
    >
      {!settings &&
        (error ? <Notice tone="bad">The archive could not be read. {error}</Notice> : <LoadingState />)}
      {settings && (
        <div className="flex flex-col gap-4">
          <Switch
            label="Delete old ones for good"
            hint="At night, once they have been in the archive for the whole time. This cannot be undone."
            isOn={settings.enabled}
            onChange={(enabled) => change({ enabled })}
          />
          <NumberField
            label="Days in the archive"
            range={{ min: 1, max: 3650 }}
            value={settings.retentionDays}
            onCommit={(retentionDays) => {
              // The old count no longer fits: 14 memories found for 30 days say nothing about 60.
              // It is cleared before the change is sent, so the sentence disappears at once.
              setEligible(null);
              void change({ retentionDays });
            }}
          />
          <div className="flex items-center gap-3 text-ink-soft text-sm">
            <Button size="small" isBusy={isRunning()} onClick={count}>
              Preview
            </Button>
            {eligible !== null && (
              <span role="status">{pluralOf(eligible, 'memory', 'memories')} would be deleted now.</span>
            )}
          </div>
        </div>
      )}
    </Card>
  );
}
