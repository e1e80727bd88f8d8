import { Sparkles } from 'lucide-react';
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { StopButton } from '#lib/ui/stop-button.js';
import type { SummaryRequest } from '#shared/profile/profile.js';
import type { useAnalyzeProvider } from './analyze-providers.js';
import { LocalModelWarningDialog } from './local-model-warning-dialog.js';
import { useProfileSources } from './profile-sources.js';
import type { Generation } from './use-generation.js';

type GenerateButtonProps = {
  generation: Generation;
  providers: ReturnType<typeof useAnalyzeProvider>;
  /** The first thing to do on its screen. */
  isMain?: boolean;
  onStart?: () => void;
};

export function GenerateButton({ generation, providers, isMain, onStart }: GenerateButtonProps) {
  const { portrait } = generation;
  const { provider, hasNone } = providers;
  const { sources } = useProfileSources();
  const [isWarning, setIsWarning] = useState(false);
  const generate = () => {
    setIsWarning(false);
    onStart?.();
    void portrait.start({ provider, ...sources } satisfies SummaryRequest);
  };
  return (
    // Disabled buttons tell no tooltip, so what is around them does.
    <span
      className="flex items-center gap-2 self-start"
      title={hasNone ? 'Add an API key or download a local model to enable auto-generation.' : undefined}
    >
      <Button
        look={isMain ? 'primary' : 'secondary'}
        isBusy={portrait.isRunning}
        disabled={hasNone}
        onClick={provider === 'local' ? () => setIsWarning(true) : generate}
      >
        {!portrait.isRunning && <Sparkles />} Generate Context Profile
      </Button>
      <StopButton errand={portrait} size="normal" />
      {isWarning && <LocalModelWarningDialog onCancel={() => setIsWarning(false)} onProceed={generate} />}
    </span>
  );
}
