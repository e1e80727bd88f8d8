import { useState } from 'react';
import { errorMessage, isRecord } from '../../../shared/records.js';
import { explainSilence } from '../lib/api.js';
import type { ShowToast } from '../lib/toast.js';
import { type DiagnosticsConsent, NO_CONSENT, type SettingsState } from './settings-state.js';

const HOUR_MS = 60 * 60 * 1000;

type Options = { show: (change: Partial<SettingsState>) => void; notify: ShowToast };

/** Gives and withdraws the consent to conversation diagnostics, which always ends within the hour. */
export function useDiagnostics({ show, notify }: Options) {
  const [isBusy, setIsBusy] = useState(false);

  async function switchTo(enabled: boolean) {
    setIsBusy(true);
    const consent: DiagnosticsConsent = enabled
      ? { enabled, expiresAt: new Date(Date.now() + HOUR_MS).toISOString() }
      : NO_CONSENT;
    try {
      const { isDone, isOff, error } = await sendConsent(consent);
      if (isDone) {
        show({ diagnosticsConsent: consent, isSummaryLeft: false });
        notify(
          enabled
            ? 'Structural conversation diagnostics enabled for one hour'
            : 'Conversation diagnostics stopped and summaries erased',
        );
      } else {
        if (isOff) show({ diagnosticsConsent: NO_CONSENT, isSummaryLeft: true });
        const fallback = enabled
          ? 'Failed to enable conversation diagnostics'
          : 'Diagnostics stopped, but the summary could not be erased';
        notify(error ?? fallback, 5000);
      }
    } catch (error) {
      notify(errorMessage(error), 5000);
    }
    setIsBusy(false);
  }

  return { isBusy, switchTo };
}

/** A refusal can still have ended the consent: `isOff` tells of a summary that could not be erased with it. */
async function sendConsent(consent: DiagnosticsConsent) {
  const response = await fetch('/api/settings', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ diagnosticsConsent: consent.enabled ? consent : { enabled: false } }),
  }).catch(explainSilence);
  const body: unknown = await response.json().catch(() => null);
  const answer = isRecord(body) ? body : {};
  return {
    isDone: response.ok,
    isOff: isRecord(answer.diagnosticsConsent) && answer.diagnosticsConsent.enabled === false,
    error: typeof answer.error === 'string' ? answer.error : null,
  };
}
