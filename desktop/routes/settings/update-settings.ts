import { statSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import { Router } from 'express';
import { systemClock } from '#base/clock/clock.js';
import type { SettingsSaved } from '#shared/application/settings.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { DiagnosticsConsentKeeper } from './diagnostics-consent.js';
import { findNonTextKey, readSettingsChanges } from './settings-changes.js';
import type { SettingsRoutesContext } from './settings-routes-context.js';

export function createUpdateSettingsRoute(
  { settingsManager, refreshDevLogsFlag, clock = systemClock }: SettingsRoutesContext,
  diagnosticsConsent: DiagnosticsConsentKeeper,
) {
  const router = Router();

  router.post('/settings', onFailure({ error: 'Failed to update settings:' }), async (req, res) => {
    const body = recordOf(req.body);
    const nonTextKey = findNonTextKey(body);
    if (nonTextKey) throw new Refusal(400, `apiKeys.${nonTextKey} must be text`);
    const exporter = textOf(body.onenoteMdExporterPath).trim();
    if (exporter && !isFile(exporter)) throw new Refusal(400, `There is no program at ${exporter}`);
    const consent =
      body.diagnosticsConsent === undefined ? null : diagnosticsConsent.validate(body.diagnosticsConsent);
    if (consent && !consent.ok) throw new Refusal(400, consent.error);

    const isLanBound = settingsManager.getSettings().lanBindEnabled;
    const changes = readSettingsChanges(body, { isLanBound, nowMs: clock.now() });
    await settingsManager.saveSettings({ ...changes, ...(consent && { diagnosticsConsent: consent.value }) });
    refreshDevLogsFlag();

    if (consent) diagnosticsConsent.scheduleExpiry(consent.value);
    const cleanupErrors = consent?.value.enabled === false ? await diagnosticsConsent.eraseSummary() : [];
    if (cleanupErrors.length > 0) {
      throw new Refusal(500, 'Diagnostics were disabled, but one or more summary files could not be erased', {
        diagnosticsConsent: consent?.value,
        cleanupErrors,
      });
    }
    res.json({
      success: true,
      message: 'Settings updated successfully',
      requiresRestart: changes.lanBindEnabled !== undefined,
    } satisfies SettingsSaved);
  });

  return router;
}

function isFile(path: string): boolean {
  return isAbsolute(path) && (statSync(path, { throwIfNoEntry: false })?.isFile() ?? false);
}
