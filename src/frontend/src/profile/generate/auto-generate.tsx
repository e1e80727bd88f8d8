import { useState } from 'react';
import { SunLoadingOverlay } from '#lib/sun/sun-loading-overlay.js';
import { Notice } from '#lib/ui/notice.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { ErrandText } from '#lib/work/errand-text.js';
import { useErrandWords } from '#lib/work/use-errand-words.js';
import { AnalysisSources } from './analysis-sources.js';
import { ANALYZE_PROVIDER_LABELS, useAnalyzeProvider } from './analyze-providers.js';
import { GenerateButton } from './generate-button.js';
import { GeneratedPortrait } from './generated-portrait.js';
import { ProfileProviderPicker } from './provider-picker.js';
import { useGeneration } from './use-generation.js';

/** Has a model write the profile from what the user lets it read, and shows what it has written. */
export function AutoGenerate() {
  const providers = useAnalyzeProvider();
  const { provider, choose, availability } = providers;
  const generation = useGeneration({
    otherwise: 'Generate failed ({status})',
    elsewhere: 'Your profile was not written',
  });
  const { portrait, generated, error, setIsPromoted } = generation;
  /** Who comes back to this screen has not come to wait. */
  const [isWaiting, setIsWaiting] = useState(false);
  const hasBegun = useErrandWords('portrait') !== '';
  return (
    <div className="flex flex-col gap-5">
      <p className="max-w-[80ch] text-ink-soft">
        Kestrelbay scans a sampling of your conversation history and (optionally) other user-owned data to
        synthesize a context profile describing who you are, how you work, and what matters to you.
      </p>
      <ProfileProviderPicker provider={provider} onChange={choose} availability={availability} />
      <AnalysisSources />
      <GenerateButton generation={generation} providers={providers} onStart={() => setIsWaiting(true)} />
      {error && <Notice tone="bad">{error}</Notice>}
      <ErrandText errand="portrait" />
      {generated?.summary && <GeneratedPortrait generated={generated} onSaved={setIsPromoted} />}
      {isWaiting && portrait.isRunning && !hasBegun && (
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
