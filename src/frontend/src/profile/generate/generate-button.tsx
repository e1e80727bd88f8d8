import { Sparkles } from 'lucide-react';
import { Button } from '../../lib/ui/button.js';
import { StopButton } from '../../lib/ui/stop-button.js';
import type { Errand } from '../../lib/use-errand.js';

type GenerateButtonProps = { portrait: Errand; hasNoProvider: boolean; onClick: () => void };

export function GenerateButton({ portrait, hasNoProvider, onClick }: GenerateButtonProps) {
  const isBusy = portrait.isRunning;
  return (
    // Disabled buttons tell no tooltip, so what is around them does.
    <span
      className="flex items-center gap-2 self-start"
      title={
        hasNoProvider ? 'Add an API key or download a local model to enable auto-generation.' : undefined
      }
    >
      <Button look="primary" isBusy={isBusy} disabled={hasNoProvider} onClick={onClick}>
        {!isBusy && <Sparkles />} Generate Context Profile
      </Button>
      <StopButton errand={portrait} size="normal" />
    </span>
  );
}
