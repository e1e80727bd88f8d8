import type { CloudProvider } from '../../../shared/models/catalog.js';
import { isBuilt } from '../lib/features.js';
import { Button } from '../lib/ui/button.js';
import { PrivacyLine } from './privacy-line.js';
import { ProviderKeyRow } from './provider-key-row.js';
import { SETUP_PROVIDERS } from './setup-providers.js';
import { SetupStep } from './setup-step.js';
import type { SetupKeys } from './use-setup-keys.js';

type ProviderStepProps = {
  keys: SetupKeys;
  onEnterKey: (provider: CloudProvider, text: string) => void;
  isBusy: boolean;
  error: string | null;
  onBack: () => void;
  onContinue: () => void;
};

export function ProviderStep({ keys, onEnterKey, isBusy, error, onBack, onContinue }: ProviderStepProps) {
  const hasKey = Object.values(keys).some(({ text, isSaved }) => isSaved || text?.trim());
  return (
    <SetupStep
      title="Connect an AI Provider"
      description={`Add an API key for any provider, or skip ${
        isBuilt('localModels') ? 'to use local models only' : 'this for now'
      }. You can add or update keys anytime in Settings.`}
      error={error}
      isBusy={isBusy}
      onBack={onBack}
      onContinue={onContinue}
      actions={
        <>
          <Button look="quiet" disabled={isBusy} onClick={onContinue}>
            Skip for now
          </Button>
          <Button type="submit" look="primary" disabled={isBusy || !hasKey}>
            {isBusy ? 'Saving...' : 'Continue'}
          </Button>
        </>
      }
    >
      <ul className="flex flex-col gap-2">
        {SETUP_PROVIDERS.map((provider) => (
          <ProviderKeyRow
            key={provider.id}
            provider={provider}
            value={keys[provider.id]}
            onEnter={(text) => onEnterKey(provider.id, text)}
          />
        ))}
      </ul>
      <PrivacyLine>
        A key is kept encrypted on this computer and goes to its own provider only, first for a one-word test
        as soon as you enter it. What you ask a cloud model goes to its provider, with the memories that help
        to answer.
      </PrivacyLine>
    </SetupStep>
  );
}
