/*
 * Answers requests about the nightly schedule, processing after a start and consent to paid
 * models. Changes to the schedule go through `nightly`, which also knows the armed time, while the
 * two switches are saved straight to the settings. Bodies are untrusted input: schedule values
 * pass through `readNightlyChanges`, and the switches are compared with literal booleans.
 */
import { Router } from 'express';
import type { CloudConsent, NightlySchedule, StartupProcessing } from '#shared/jobs/nightly.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { readCloudConsent } from '../../utils/jobs/nightly/cloud-consent.js';
import type { NightlySchedule as Schedule } from '../../utils/jobs/nightly/nightly-schedule.js';
import { readNightlyChanges, readNightlySettings } from '../../utils/jobs/nightly/nightly-settings.js';

type NightlyContext = Pick<RouteContext, 'settingsManager'> & { nightly: Schedule };

/** When work begins by itself, and whether it may cost money. */
export function createNightlyRoutes({ settingsManager, nightly }: NightlyContext) {
  const router = Router();
  // Read anew for each request, since both the settings and the armed time change in between.
  const describeSchedule = (): NightlySchedule => ({
    ...readNightlySettings(settingsManager.getSettings()),
    scheduledAt: nightly.getScheduledAt(),
  });

  router.get('/settings/nightly-schedule', (_req, res) => {
    res.json(describeSchedule());
  });

  router.post('/settings/nightly-schedule', async (req, res) => {
    const changes = readNightlyChanges(recordOf(req.body));
    await nightly.changeSchedule(changes);
    // The time is asked for after the change has been awaited, so it belongs to the new schedule.
    // `changes` holds the corrected values, so an hour sent as 30 comes back as 23.
    res.json({ ok: true, ...changes, scheduledAt: nightly.getScheduledAt() });
  });

  router.post('/jobs/schedule-nightly-preset', async (req, res) => {
    const { hour, minute, enabled } = recordOf(req.body);
    // Just these three fields are passed on, so a `maxGroups` in the body has no effect here.
    await nightly.changeSchedule(readNightlyChanges({ hour, minute, enabled }));
    res.json({ ok: true, scheduledAt: nightly.getScheduledAt() });
  });

  router.get('/jobs/schedule-once', (_req, res) => {
    const { scheduledAt, enabled, hour, minute } = describeSchedule();
    res.json({ scheduledAt, enabled, hour, minute });
  });

  router.post('/jobs/schedule-once', (_req, res) => {
    nightly.armNightlySchedule();
    res.json({ ok: true, scheduledAt: nightly.getScheduledAt() });
  });

  router.post('/jobs/schedule-cancel', (_req, res) => {
    // The settings stay as they are: `enabled` can still read true afterwards while `scheduledAt`
    // is null.
    nightly.cancelSchedule();
    res.json({ ok: true });
  });

  router.get('/settings/auto-process', (_req, res) => {
    const enabled = settingsManager.getSettings().autoProcessOnStartup === true;
    res.json({ enabled } satisfies StartupProcessing);
  });

  router.post('/settings/auto-process', async (req, res) => {
    // A literal false switches it off; a missing field or the string 'false' switches it on.
    const enabled = recordOf(req.body).enabled !== false;
    await settingsManager.saveSettings({ autoProcessOnStartup: enabled });
    res.json({ enabled } satisfies StartupProcessing);
  });

  router.get('/settings/background-cloud-consent', (_req, res) => {
    res.json(readCloudConsent(settingsManager.getSettings()) satisfies CloudConsent);
  });

  router.post('/settings/background-cloud-consent', async (req, res) => {
    // The reverse of the route above: what may cost money needs a literal true, and anything else
    // withdraws consent.
    const enabled = recordOf(req.body).enabled === true;
    await settingsManager.saveSettings({ backgroundCloudConsent: enabled });
    res.json({ enabled });
  });

  return router;
}
