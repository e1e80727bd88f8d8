/*
 * Turns an unknown value into a diagnostics consent that is either off or bound to one profile for
 * at most 24 hours. Validation returns a result object carrying the reason for a refusal. The
 * effective lookup runs the same checks with the profile match switched on and swaps a refusal for
 * the disabled consent.
 */
import { validatePathId } from '#base/paths/path-policy.js';
import type { DiagnosticsConsent } from '#shared/application/settings.js';
import { isRecord } from '#shared/values/unknown-values.js';

export const MAX_DIAGNOSTICS_CONSENT_MS = 24 * 60 * 60 * 1000;

/**
 * Frozen because it is shared; both functions hand out copies, so a caller can change its own.
 */
export const DISABLED_DIAGNOSTICS_CONSENT: DiagnosticsConsent = Object.freeze({
  enabled: false,
  expiresAt: null,
});

type ConsentOptions = {
  nowMs?: number;
  /** The active profile. */
  profileId?: string;
};

/**
 * Checks a consent to conversation diagnostics. One that is given now is stamped with the active profile, whatever
 * the request said; one that was stored must belong to it (`requireProfileMatch`).
 */
export function validateDiagnosticsConsent(
  value: unknown,
  options: ConsentOptions & { requireProfileMatch?: boolean } = {},
): { ok: true; value: DiagnosticsConsent } | { ok: false; error: string } {
  const { nowMs = Date.now(), profileId, requireProfileMatch = false } = options;
  const refuse = (error: string) => ({ ok: false, error }) as const;

  if (!isRecord(value)) return refuse('diagnosticsConsent must be an object');
  // Switching off needs neither a date nor an active profile, and whatever else the value holds is
  // dropped.
  if (value.enabled === false) return { ok: true, value: { ...DISABLED_DIAGNOSTICS_CONSENT } };
  if (value.enabled !== true) return refuse('diagnosticsConsent.enabled must be true or false');

  const { expiresAt } = value;
  if (typeof expiresAt !== 'string' || expiresAt.trim() === '') {
    return refuse('A future diagnosticsConsent.expiresAt is required');
  }
  const expiresAtMs = Date.parse(expiresAt);
  if (Number.isNaN(expiresAtMs)) return refuse('diagnosticsConsent.expiresAt must be a valid timestamp');
  if (expiresAtMs <= nowMs) return refuse('diagnosticsConsent.expiresAt must be in the future');
  // Exactly 24 hours still passes. Stored consents are measured again from the current time, so
  // one can fail here if the clock was set back.
  if (expiresAtMs - nowMs > MAX_DIAGNOSTICS_CONSENT_MS) {
    return refuse('Diagnostics consent cannot exceed 24 hours');
  }
  const profile = validatePathId(profileId);
  if (!profile.ok) return refuse('An active profile is required for diagnostics consent');
  if (requireProfileMatch && value.profileId !== profile.value) {
    return refuse('Diagnostics consent belongs to another profile');
  }
  return {
    ok: true,
    value: { enabled: true, expiresAt: new Date(expiresAtMs).toISOString(), profileId: profile.value },
  };
}

/** The consent in force: a missing, malformed, expired or foreign one counts as none. */
export function getEffectiveDiagnosticsConsent(value: unknown, options: ConsentOptions): DiagnosticsConsent {
  // The flag comes after the spread, so nothing in the options can turn the profile check off.
  const result = validateDiagnosticsConsent(value, { ...options, requireProfileMatch: true });
  return result.ok ? result.value : { ...DISABLED_DIAGNOSTICS_CONSENT };
}
