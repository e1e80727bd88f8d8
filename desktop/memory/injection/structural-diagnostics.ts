import type { Request } from 'express';
import {
  buildStructuralDiagnosticSummary,
  type MemoryReport,
  writeStructuralDiagnosticSummary,
} from '../../utils/system/privacy-cleanup/diagnostic-summary.js';
import { getEffectiveDiagnosticsConsent } from '../../utils/system/privacy-cleanup/diagnostics-consent.js';
import { clearDiagnosticSummaries } from '../../utils/system/privacy-cleanup/exact-cleanup.js';
import type { MemoryServices } from '../pipeline-context.js';

type PersistStructuralDiagnostics = (
  req: Pick<Request, 'path' | 'body'>,
  memory: MemoryReport,
) => Promise<void>;

type DiagnosticsServices = Pick<
  MemoryServices,
  'settingsManager' | 'activeProfileId' | 'logsDir' | 'reportDiagnosticsError' | 'clock'
>;

/** Leaves the shape of the latest chat request, never its words, for a user who agreed to it. Failures are only reported. */
export function createStructuralDiagnostics(services: DiagnosticsServices): PersistStructuralDiagnostics {
  const { settingsManager, activeProfileId, logsDir, reportDiagnosticsError, clock } = services;

  return async function persistStructuralDiagnostics(req, memory) {
    const nowMs = clock.now();
    const { diagnosticsConsent: stored } = settingsManager.getSettings();
    const consent = getEffectiveDiagnosticsConsent(stored, { nowMs, profileId: activeProfileId });
    if (!consent.enabled) {
      // Whoever said no has had the summary erased then; one that ran out, or is another profile's, has not.
      if (stored?.enabled !== false) await eraseSummary();
      return;
    }
    try {
      const summary = buildStructuralDiagnosticSummary({ req, memory, nowMs });
      await writeStructuralDiagnosticSummary({ logsDir, summary });
    } catch {
      reportDiagnosticsError('[Diagnostics] structural summary write failed');
    }
  };

  async function eraseSummary() {
    const { errors } = await clearDiagnosticSummaries({ logsDir });
    if (errors.length > 0) reportDiagnosticsError('[Diagnostics] summary cleanup failed');
  }
}
