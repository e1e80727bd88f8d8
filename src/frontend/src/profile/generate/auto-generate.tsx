import { useState } from 'react';
import type { SummaryRequest } from '../../../../shared/profile.js';
import { SunLoadingOverlay } from '../../lib/sun/sun-loading-overlay.js';
import { Notice } from '../../lib/ui/notice.js';
import { StopButton } from '../../lib/ui/stop-button.js';
import type { ProfileSources } from './analysis-sources.js';
import { AnalysisSources } from './analysis-sources.js';
import { ANALYZE_PROVIDER_LABELS, type useAnalyzeProvider } from './analyze-providers.js';
import { GenerateButton } from './generate-button.js';
import { GeneratedPortrait } from './generated-portrait.js';
import { LocalModelWarningDialog } from './local-model-warning-dialog.js';
import { ProfileProviderPicker } from './provider-picker.js';
import type { useSummaryRun } from './use-summary-run.js';

type AutoGenerateProps = {
  providers: ReturnType<typeof useAnalyzeProvider>;
  run: ReturnType<typeof useSummaryRun>;
  sources: ProfileSources;
  onSourcesChange: (sources: ProfileSources) => void;
};

/** Has a model write the profile from what the user lets it read. */
export function AutoGenerate({ providers, run, sources, onSourcesChange }: AutoGenerateProps) {
  const { provider, choose, availability, hasNone } = providers;
  const { portrait, generated, error } = run;
  const [isWarning, setIsWarning] = useState(false);
  /** Who comes back to this screen has not come to wait. */
  const [isWaiting, setIsWaiting] = useState(false);
  const generate = () => {
    setIsWarning(false);
    setIsWaiting(true);
    void portrait.start({ provider, ...sources } satisfies SummaryRequest);
  };
  return (
    <div className="flex flex-col gap-5">
      <p className="text-ink-soft">
        Kestrelbay scans a sampling of your conversation history and (optionally) other user-owned data to
        synthesize a context profile describing who you are, how you work, and what matters to you.
      </p>
      <ProfileProviderPicker provider={provider} onChange={choose} availability={availability} />
      <AnalysisSources sources={sources} onChange={onSourcesChange} />
      <GenerateButton
        portrait={portrait}
        hasNoProvider={hasNone}
        onClick={provider === 'local' ? () => setIsWarning(true) : generate}
      />
      {error && <Notice tone="bad">{error}</Notice>}
      {generated?.summary && !portrait.isRunning && (
        <GeneratedPortrait generated={generated} isPromoted={run.isPromoted} onSaved={run.setIsPromoted} />
      )}
      {isWarning && <LocalModelWarningDialog onCancel={() => setIsWarning(false)} onProceed={generate} />}
      {isWaiting && portrait.isRunning && (
        <SunLoadingOverlay
          message="Generating Context Profile… please wait."
          submessage={`Analyzing your memories via ${ANALYZE_PROVIDER_LABELS[provider]}. Larger archives take longer.`}
        >
          <StopButton errand={portrait} size="normal" />
        </SunLoadingOverlay>
      )}
    </div>
  );
}
