import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import type { RoutingAnswer } from '../../../../shared/models/routing.js';
import { classNames } from '../../lib/class-names.js';
import { openView } from '../../lib/navigation.js';
import { Button } from '../../lib/ui/button.js';
import { Card } from '../../lib/ui/card.js';
import { Notice } from '../../lib/ui/notice.js';
import { LoadingState } from '../../lib/ui/states.js';
import { CloudConsent } from './cloud-consent.js';
import { DialDetails } from './dial-details.js';
import { ModeButtons } from './mode-buttons.js';
import { useProcessingDial } from './use-processing-dial.js';

/** Where the work that nobody watches runs: on this computer, or in the cloud on the user's account. */
export function ProcessingDial({ hasApiKey, className }: { hasApiKey: boolean; className?: string }) {
  const dial = useProcessingDial();
  const { report, error } = dial;
  const [isOpen, setIsOpen] = useState(false);
  const isWaiting = report && report.mode !== 'local' && !report.backgroundCloudConsent;
  const blocked = report?.functions.filter((row) => row.governed && row.blocked).length ?? 0;

  return (
    <Card
      title="Background & Lumora Processing"
      description="Overnight jobs, miners, summaries and Lumora chat. Flows nodes keep their own models."
      className={className}
    >
      {!report &&
        (error ? <Notice tone="warning">{error}</Notice> : <LoadingState label="Reading routing…" />)}
      {report && (
        <div className="flex flex-col gap-3">
          <ModeButtons
            current={report.mode}
            switchingTo={dial.switchingTo}
            hasLocalModel={report.localModelsDownloaded > 0}
            hasApiKey={hasApiKey}
            onSwitch={dial.switchMode}
          />
          {dial.asked && (
            <CloudConsent
              isSwitching={dial.asked === 'switch'}
              isBusy={dial.switchingTo !== null}
              onAllow={dial.allowCloud}
              onCancel={dial.cancelConsent}
            />
          )}
          {isWaiting && !hasApiKey && (
            <Notice
              tone="warning"
              action={
                <Button size="small" onClick={() => openView('apiProviders')}>
                  Add a key
                </Button>
              }
            >
              Nothing runs in the background yet: cloud models need an API key.
            </Notice>
          )}
          {isWaiting && hasApiKey && !dial.asked && (
            <Notice
              tone="warning"
              action={
                <Button size="small" onClick={dial.askToAllow}>
                  Allow…
                </Button>
              }
            >
              Nothing runs in the background yet: it would use your API key, which you have not allowed.
            </Notice>
          )}
          {error && <Notice tone="bad">{error}</Notice>}
          {blocked > 0 && (
            <Notice tone="warning">
              {blocked} function{blocked === 1 ? ' is' : 's are'} set to “whichever model is loaded” with none
              loaded. Load one, or pick a specific model so it can load on demand.
            </Notice>
          )}
          <div className="flex flex-wrap items-center justify-between gap-2 text-ink-faint text-sm">
            <p>
              {report.backgroundCloudConsent && report.mode !== 'local' && (
                <>
                  Cloud allowed ·{' '}
                  <button type="button" onClick={dial.revokeCloud} className="text-info hover:underline">
                    Revoke
                  </button>
                  {' · '}
                </>
              )}
              <RecentActivity report={report} />
            </p>
            <Button look="quiet" size="small" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)}>
              Details <ChevronDown className={classNames('transition-transform', isOpen && 'rotate-180')} />
            </Button>
          </div>
          {isOpen && <DialDetails report={report} onAssign={dial.assign} onSetDefault={dial.setDefault} />}
        </div>
      )}
    </Card>
  );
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
