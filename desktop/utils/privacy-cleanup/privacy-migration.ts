/**
 * Conversations stay out of the logs: what earlier versions left there is deleted, and a short-lived consent allows
 * one summary of counts and labels.
 */
export {
  buildStructuralDiagnosticSummary,
  type MemoryReport,
  type StructuralDiagnosticSummary,
  writeStructuralDiagnosticSummary,
} from './diagnostic-summary.js';
export {
  DISABLED_DIAGNOSTICS_CONSENT,
  getEffectiveDiagnosticsConsent,
  MAX_DIAGNOSTICS_CONSENT_MS,
  validateDiagnosticsConsent,
} from './diagnostics-consent.js';
export {
  type CleanupResult,
  clearDiagnosticSummaries,
  DIAGNOSTIC_SUMMARY_BASENAMES,
  LEGACY_RAW_CAPTURE_BASENAMES,
  removeLegacyRawCaptures,
} from './exact-cleanup.js';
