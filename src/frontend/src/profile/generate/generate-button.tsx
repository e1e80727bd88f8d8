import { Sparkles } from 'lucide-react';
import { Button } from '../../lib/ui/button.js';

type GenerateButtonProps = { isBusy: boolean; hasNoProvider: boolean; onClick: () => void };

export function GenerateButton({ isBusy, hasNoProvider, onClick }: GenerateButtonProps) {
  const isDisabled = isBusy || hasNoProvider;
  return (
    // Disabled buttons tell no tooltip, so what is around them does.
    <span
      className="self-start"
      title={
        hasNoProvider ? 'Add an API key or download a local model to enable auto-generation.' : undefined
      }
    >
      <Button look="primary" isBusy={isBusy} disabled={isDisabled} onClick={onClick}>
        {!isBusy && <Sparkles />} Generate Context Profile
      </Button>
    </span>
  );
}
