/*
 * Shows whether diagnostics are on and offers one button that enables them, stops them or retries
 * a failed erase, depending on the state. Each click saves a new consent and then compares the
 * outcome with the settings known by that time, to tell a failed erase from a consent that is
 * still on. That remembered failure and the settings prop together decide what is drawn.
 */
import { useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { knownSettings, saveSettings } from '#lib/settings/settings.js';
import { Button } from '#lib/ui/button.js';
import { More } from '#lib/ui/more.js';
import { showToast } from '#lib/window/toast.js';
import { formatMoment } from '#lib/words/format-times.js';
import { HOUR_MS } from '#shared/values/durations.js';
import type { ShownSettings } from './settings-state.js';

/** Gives and withdraws the consent to conversation diagnostics, which always ends within the hour. */
export function DiagnosticsPanel({ settings }: { settings: ShownSettings }) {
  const { diagnosticsConsent: consent, diagnosticsCleanupErrors: leftovers = [] } = settings;
  const { attempt, isRunning } = useAttempts();
  const isBusy = isRunning();
  const [hasFailedToErase, setHasFailedToErase] = useState(false);
  // Either source is enough: the failure remembered from a click is lost when the panel unmounts,
  // while the clean-up errors come with the settings. As long as consent is on, neither counts.
  const isSummaryLeft = !consent.enabled && (hasFailedToErase || leftovers.length > 0);

  // A retry is the same request as a stop. The button passes true only when consent is off and no
  // summary is left, so with a leftover it sends false again although consent is already off.
  const switchTo = async (enabled: boolean) => {
    const otherwise = enabled
      ? 'Failed to enable conversation diagnostics'
      : 'Diagnostics stopped, but the summary could not be erased';
    const isDone = await attempt({ otherwise }, async () => {
      // Counted from the click by this machine's clock: a click at 10:00 UTC gives 11:00 UTC. When
      // stopping, the value is not sent.
      const expiresAt = new Date(Date.now() + HOUR_MS).toISOString();
      await saveSettings({ diagnosticsConsent: enabled ? { enabled, expiresAt } : { enabled } });
      showToast(
        enabled
          ? 'Structural conversation diagnostics enabled for one hour'
          : 'Conversation diagnostics stopped and summaries erased',
      );
    });
    // The server may have ended the consent and refused only because the summary could not be erased with it.
    setHasFailedToErase(!isDone && !enabled && knownSettings()?.diagnosticsConsent.enabled === false);
  };

  return (
    <div className="flex flex-col items-start gap-3">
      <div>
        <h3 className="font-medium text-sm">Temporary conversation diagnostics</h3>
        <p className="mt-0.5 text-ink-faint text-sm">
          This is separate from developer logs and requires its own explicit opt-in. It tells how chats are
          put together, and never what they say.
        </p>
        <div className="mt-2">
          <More label="What is written">
            For one hour, Kestrelbay may keep one local structural summary containing route, provider, model,
            role and length counts, tool names, and memory-layer names, reasons, and token counts. Prompts,
            message text, tool arguments and results, request bodies, and authentication values are never
            written to this summary. It expires automatically within one hour.
          </More>
        </div>
      </div>
      {consent.enabled && (
        <p className="text-good text-sm">Active until {formatMoment(consent.expiresAt)}.</p>
      )}
      {isSummaryLeft && (
        <p role="alert" className="text-bad text-sm">
          Diagnostics are off, but the last summary could not be erased.
        </p>
      )}
      <Button disabled={isBusy} onClick={() => switchTo(!consent.enabled && !isSummaryLeft)}>
        {buttonText()}
      </Button>
    </div>
  );

  // Being a function declaration, it can be called from the JSX above. Its first two cases cannot
  // both hold, since isSummaryLeft requires that consent is off.
  function buttonText() {
    if (consent.enabled) return isBusy ? 'Stopping…' : 'Stop and erase summary';
    if (isSummaryLeft) return isBusy ? 'Erasing…' : 'Retry erasing summary';
    return isBusy ? 'Enabling…' : 'Enable structural diagnostics for 1 hour';
  }
}
