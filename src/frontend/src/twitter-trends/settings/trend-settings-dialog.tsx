/*
 * Lets the user edit the directive and the settings of trend scans in one dialog. The schedule and
 * the directive are each read from an endpoint of their own and handed to their sections. The
 * status comes from the caller, and the two parts that need it, the reach and the cost estimate,
 * are left out while it is null.
 */
import { DirectiveField } from '#lib/digests/directive-field.js';
import { useDirective } from '#lib/digests/use-directive.js';
import { useStoredSettings } from '#lib/settings/use-stored-settings.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import type { TrendSchedule, TwitterTrendsStatus } from '#shared/news/twitter-trends.js';
import { TrendScanSpendPanel } from '../trend-scan-spend-panel.js';
import { ScanReach } from './scan-reach.js';
import { TrendScheduleSection } from './trend-schedule-section.js';

type TrendSettingsDialogProps = { status: TwitterTrendsStatus | null; onClose: () => void };

export function TrendSettingsDialog({ status, onClose }: TrendSettingsDialogProps) {
  // Also feeds the cost panel: until the settings are there, it reckons with a weekly cadence,
  // thus with 4 scans a month and not 30.
  const schedule = useStoredSettings<TrendSchedule>('/api/twitter-trends/schedule');
  const directive = useDirective('/api/twitter-trends/directive');
  // The dialog's own close and the footer button both end here, so that the directive's form takes
  // part in leaving: it is given onClose, which is not called directly.
  const leave = () => directive.form.leave(onClose);
  return (
    <Dialog
      isOpen
      title="Twitter Trends — directive & settings"
      onClose={leave}
      footer={<Button onClick={leave}>Close</Button>}
    >
      <div className="flex flex-col gap-6">
        <DirectiveField
          directive={directive}
          placeholder="e.g. Prefer people who build things over commentators. Skip outrage, giveaways and threads that sell courses."
        />
        {status && <ScanReach status={status} />}
        <TrendScheduleSection schedule={schedule} />
        {status && <TrendScanSpendPanel extent={status} cadence={schedule.settings?.cadence ?? 'weekly'} />}
      </div>
    </Dialog>
  );
}
