import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { Notice } from '#lib/ui/notice.js';
import { LoadingState } from '#lib/ui/states.js';
import { openView } from '#lib/window/navigation.js';
import type { RoutingAnswer } from '#shared/models/routing.js';
import { CloudConsent } from './cloud-consent.js';
import { DialDetails } from './dial-details.js';
import { MODE_LABELS, ModeButtons } from './mode-buttons.js';
import { useProcessingDial } from './use-processing-dial.js';

/**
 * Where the work that nobody watches runs: on this computer, or in the cloud on the user's account. One line tells how it
 * stands; all that can be changed is below it.
 */
export function ProcessingDial({ hasApiKey }: { hasApiKey: boolean }) {
  const dial = useProcessingDial();
  const { report, error } = dial;
  const [isOpen, setIsOpen] = useState(false);
  const isWaiting = report !== null && !report.backgroundCloudConsent && isNightPaid(report);
  const blocked = report?.functions.filter((row) => row.governed && row.blocked).length ?? 0;

  return (
    <section
      aria-label="Background & Lumora Processing"
      className="flex flex-col gap-3 rounded-lg border border-line bg-panel px-5 py-2.5"
    >
      <div className="flex items-center gap-3">
        <div className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-3">
          <h2 className="font-semibold">Background & Lumora Processing</h2>
          {report && (
            <p className="text-ink-faint text-sm">
              {isWaiting ? (
                hasApiKey ? (
                  'Off: nightly summaries and the like would use your API key.'
                ) : (
                  'Off: nightly summaries and the like need an API key.'
                )
              ) : (
                <>
                  {MODE_LABELS[report.mode]} · <RecentActivity report={report} />
                </>
              )}
            </p>
          )}
        </div>
        {isWaiting && !dial.asked && (
          <Button size="small" onClick={hasApiKey ? dial.askToAllow : () => openView('apiProviders')}>
            {hasApiKey ? 'Allow…' : 'Add a key'}
          </Button>
        )}
        {report && (
          <Button look="quiet" size="small" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
            Details <ChevronDown className={classNames('transition-transform', isOpen && 'rotate-180')} />
          </Button>
        )}
      </div>
      {!report &&
        (error ? <Notice tone="warning">{error}</Notice> : <LoadingState label="Reading routing…" />)}
      {report && error && <Notice tone="bad">{error}</Notice>}
      {blocked > 0 && (
        <Notice tone="warning">
          {blocked} function{blocked === 1 ? ' is' : 's are'} set to “whichever model is loaded” with none
          loaded. Load one, or pick a specific model so it can load on demand.
        </Notice>
      )}
      {dial.asked && (
        <CloudConsent
          isSwitching={dial.asked === 'switch'}
          isBusy={dial.switchingTo !== null}
          onAllow={dial.allowCloud}
          onCancel={dial.cancelConsent}
        />
      )}
      {report && isOpen && (
        <div className="flex flex-col gap-3 pb-2">
          <p className="text-ink-faint text-sm">
            Overnight jobs, miners, summaries and Lumora chat. Flows nodes keep their own models.
          </p>
          <ModeButtons
            current={report.mode}
            switchingTo={dial.switchingTo}
            hasLocalModel={report.localModelsDownloaded > 0}
            hasApiKey={hasApiKey}
            onSwitch={dial.switchMode}
          />
          {report.backgroundCloudConsent && report.mode !== 'local' && (
            <p className="text-ink-faint text-sm">
              Cloud allowed ·{' '}
              <button type="button" onClick={dial.revokeCloud} className="text-info hover:underline">
                Revoke
              </button>
            </p>
          )}
          <DialDetails report={report} onAssign={dial.assign} onSetDefault={dial.setDefault} />
        </div>
      )}
    </section>
  );
}

/** The night's work has one model, whatever the other functions are set to. */
function isNightPaid({ functions }: RoutingAnswer): boolean {
  return functions.some(({ key, lane }) => key === 'dreamCycle' && lane === 'cloud');
}

function RecentActivity({ report: { mode, recent } }: { report: RoutingAnswer }) {
  if (!recent.available) return 'Recent activity unavailable';
  return (
    <>
      Last {recent.windowHours}h: {recent.local} local ·{' '}
      <span className={mode === 'local' && recent.cloud > 0 ? 'text-sun' : undefined}>
        {recent.cloud} cloud
      </span>
    </>
  );
}
