import { systemClock } from '#base/clock/clock.js';
import type { DiagnosticsConsent } from '#shared/application/settings.js';
import { errorMessage } from '#shared/values/unknown-values.js';
import {
  DISABLED_DIAGNOSTICS_CONSENT,
  getEffectiveDiagnosticsConsent,
  validateDiagnosticsConsent,
} from '../../utils/system/privacy-cleanup/diagnostics-consent.js';
import {
  type CleanupResult,
  clearDiagnosticSummaries,
  DIAGNOSTIC_SUMMARY_BASENAMES,
} from '../../utils/system/privacy-cleanup/exact-cleanup.js';
import type { SettingsRoutesContext } from './settings-routes-context.js';

export type DiagnosticsConsentKeeper = ReturnType<typeof createDiagnosticsConsentKeeper>;

/** Ends the short-lived consent to conversation diagnostics, and erases the summary that was written under it. */
export function createDiagnosticsConsentKeeper({
  settingsManager,
  diagnosticsLogsDir: logsDir,
  activeProfileId: profileId,
  reportDiagnosticsError,
  clock = systemClock,
}: SettingsRoutesContext) {
  let cancelExpiry = () => {};

  function validate(value: unknown) {
    return validateDiagnosticsConsent(value, { nowMs: clock.now(), profileId });
  }

  /** The stored consent, or the disabled one when it has run out or was given in another profile. */
  function getEffective(stored: DiagnosticsConsent | null): DiagnosticsConsent {
    return getEffectiveDiagnosticsConsent(stored, { nowMs: clock.now(), profileId });
  }

  async function eraseSummary(): Promise<CleanupResult['errors']> {
    try {
      return (await clearDiagnosticSummaries({ logsDir })).errors;
    } catch (error) {
      const [basename = ''] = DIAGNOSTIC_SUMMARY_BASENAMES;
      return [{ basename, code: 'UNKNOWN', message: errorMessage(error) }];
    }
  }

  /** A consent that ran out while the application was closed has left its summary behind. */
  async function eraseLeftover(stored: DiagnosticsConsent | null): Promise<CleanupResult['errors']> {
    return !stored || stored.enabled === false || getEffective(stored).enabled ? [] : eraseSummary();
  }

  /** Takes the place of an earlier consent's expiry. */
  function scheduleExpiry(consent: DiagnosticsConsent): void {
    cancelExpiry();
    if (!consent.enabled) return;
    const delayMs = Date.parse(consent.expiresAt) - clock.now();
    cancelExpiry = clock.after(delayMs, () => void reportingErrors(() => expire(consent.expiresAt)));
  }

  async function expire(expiresAt: string): Promise<CleanupResult['errors']> {
    let isMeant = false;
    // The user may have given a new one.
    await settingsManager.changeSettings(({ diagnosticsConsent }) => {
      isMeant = diagnosticsConsent.expiresAt === expiresAt;
      return isMeant ? { diagnosticsConsent: { ...DISABLED_DIAGNOSTICS_CONSENT } } : {};
    });
    return isMeant ? eraseSummary() : [];
  }

  /** Takes up what an earlier run of the application left. */
  function resume(): void {
    void reportingErrors(async () => {
      const stored = settingsManager.getSettings().diagnosticsConsent;
      scheduleExpiry(getEffective(stored));
      return eraseLeftover(stored);
    });
  }

  /** For work that no request waits for. */
  async function reportingErrors(task: () => Promise<CleanupResult['errors']>): Promise<void> {
    try {
      if ((await task()).length > 0) reportDiagnosticsError();
    } catch {
      reportDiagnosticsError();
    }
  }

  return { validate, getEffective, eraseSummary, eraseLeftover, scheduleExpiry, resume };
}
