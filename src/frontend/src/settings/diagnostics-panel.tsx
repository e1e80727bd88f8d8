import type { ShowToast } from '../lib/toast.js';
import { Button } from '../lib/ui/button.js';
import type { SettingsState } from './settings-state.js';
import { useDiagnostics } from './use-diagnostics.js';

type DiagnosticsPanelProps = {
  settings: SettingsState;
  show: (change: Partial<SettingsState>) => void;
  notify: ShowToast;
};

export function DiagnosticsPanel({ settings, show, notify }: DiagnosticsPanelProps) {
  const { diagnosticsConsent: consent, isSummaryLeft } = settings;
  const { isBusy, switchTo } = useDiagnostics({ show, notify });

  return (
    <div className="flex flex-col items-start gap-3">
      <div>
        <h3 className="font-medium text-sm">Temporary conversation diagnostics</h3>
        <p className="mt-0.5 text-ink-faint text-sm">
          This is separate from developer logs and requires its own explicit opt-in. For one hour, Kestrelbay
          may keep one local structural summary containing route, provider, model, role and length counts,
          tool names, and memory-layer names, reasons, and token counts. Prompts, message text, tool arguments
          and results, request bodies, and authentication values are never written to this summary. It expires
          automatically within one hour.
        </p>
      </div>
      {consent.enabled && (
        <p className="text-good text-sm">Active until {new Date(consent.expiresAt).toLocaleString()}.</p>
      )}
      {!consent.enabled && isSummaryLeft && (
        <p role="alert" className="text-bad text-sm">
          Diagnostics are off, but the last summary could not be erased.
        </p>
      )}
      <Button disabled={isBusy} onClick={() => switchTo(!consent.enabled && !isSummaryLeft)}>
        {buttonText()}
      </Button>
    </div>
  );

  function buttonText() {
    if (consent.enabled) return isBusy ? 'Stopping…' : 'Stop and erase summary';
    if (isSummaryLeft) return isBusy ? 'Erasing…' : 'Retry erasing summary';
    return isBusy ? 'Enabling…' : 'Enable structural diagnostics for 1 hour';
  }
}
