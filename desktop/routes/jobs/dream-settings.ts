/*
 * Reads and changes the settings for the nightly run and for purging the archive, both kept by
 * `settingsManager`. The writing routes check numbers with `readWhole` before they save, so a
 * refused request changes nothing. The two paths for the nightly switch work on the same stored
 * setting.
 */
import { Router } from 'express';
import type { DreamSettings, PurgeSettings } from '#shared/memory/dream-cycle.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { RouteContext } from '../../server/route-context.js';
import { readLastDreamRun } from '../../utils/jobs/dream-cycle/last-runs.js';
import { readPurgeSettings } from '../../utils/jobs/dream-cycle/purge-settings.js';
import { Refusal } from '../../utils/system/http/refusal.js';

type DreamSettingsContext = Pick<RouteContext, 'activeProfileId' | 'settingsManager'>;

/** Whether and how often the memories are gone through at night, and what becomes of the archive. */
export function createDreamSettingsRoutes({ settingsManager, activeProfileId }: DreamSettingsContext) {
  const router = Router();

  router.get('/jobs/dream/settings', (_req, res) => {
    res.json(readDreamSettings() satisfies DreamSettings);
  });

  router.post('/jobs/dream/settings', async (req, res) => {
    const { enabled, frequencyNights } = recordOf(req.body);
    const nights = readWhole(frequencyNights, 365, 'frequencyNights must be an integer between 1 and 365');
    // Fields that were not given are left out of the object, since spreading `false` or
    // `undefined` adds no keys. A body with `enabled` alone thus passes no frequency to be saved.
    await settingsManager.saveSettings({
      ...(typeof enabled === 'boolean' && { nightlyDreamEnabled: enabled }),
      ...(nights !== undefined && { dreamFrequencyNights: nights }),
    });
    res.json(readDreamSettings() satisfies DreamSettings);
  });

  // The same switch, for those who know it by its older name.
  router.get('/settings/nightly-dream', (_req, res) => {
    res.json({ enabled: readDreamSettings().enabled });
  });

  router.post('/settings/nightly-dream', async (req, res) => {
    // Here a missing `enabled` counts as false and is saved, unlike in the route above, which then
    // leaves the switch alone.
    const enabled = Boolean(recordOf(req.body).enabled);
    await settingsManager.saveSettings({ nightlyDreamEnabled: enabled });
    res.json({ enabled });
  });

  router.get('/settings/archived-purge', (_req, res) => {
    res.json(readPurgeSettings(settingsManager.getSettings()) satisfies PurgeSettings);
  });

  router.post('/settings/archived-purge', async (req, res) => {
    const { enabled, retentionDays, maxPerRun } = recordOf(req.body);
    const days = readWhole(retentionDays, 3650, 'retentionDays must be 1–3650');
    const count = readWhole(maxPerRun, 100_000, 'maxPerRun must be 1–100000');
    const saved = await settingsManager.saveSettings({
      ...(typeof enabled === 'boolean' && { archivedPurgeEnabled: enabled }),
      ...(days !== undefined && { archivedPurgeRetentionDays: days }),
      ...(count !== undefined && { archivedPurgeMaxPerRun: count }),
    });
    res.json(readPurgeSettings(saved) satisfies PurgeSettings);
  });

  function readDreamSettings(): DreamSettings {
    const settings = settingsManager.getSettings();
    // A missing or zero frequency reads as 1, so callers get at least one night.
    return {
      enabled: Boolean(settings.nightlyDreamEnabled),
      frequencyNights: Math.max(1, settings.dreamFrequencyNights ?? 1),
      lastRunAt: readLastDreamRun(settings, activeProfileId),
    };
  }

  return router;
}

/** A number from 1 on, rounded. Undefined when none was given. */
function readWhole(value: unknown, highest: number, refusal: string): number | undefined {
  if (value === undefined) return undefined;
  // The range is tested in the positive and then negated so that NaN is refused as well. Text such
  // as "7" is refused too.
  if (typeof value !== 'number' || !(value >= 1 && value <= highest)) throw new Refusal(400, refusal);
  // Rounding comes after the check: 0.6 is refused although it would round to 1, and 364.6 becomes
  // 365. With whole limits the result stays in range.
  return Math.round(value);
}
