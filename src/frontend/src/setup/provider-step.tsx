import type { Wizard } from '#lib/ui/wizard/use-wizard.js';
import { WizardStep } from '#lib/ui/wizard/wizard-step.js';
import { CLOUD_PROVIDERS, type CloudProvider } from '#shared/models/catalog.js';
import { PrivacyLine } from './privacy-line.js';
import { ProviderKeyRow } from './provider-key-row.js';
import type { SetupKeys } from './use-setup-keys.js';
import { WhatIsSent } from './what-is-sent.js';

type ProviderStepProps = {
  wizard: Wizard;
  keys: SetupKeys;
  onEnterKey: (provider: CloudProvider, text: string) => void;
  onContinue: () => void;
};

export function ProviderStep({ wizard, keys, onEnterKey, onContinue }: ProviderStepProps) {
  const hasKey = Object.values(keys).some(({ text, isSaved }) => isSaved || text?.trim());
  return (
    <WizardStep
      wizard={wizard}
      title="Connect an AI Provider"
      description="Add an API key for any provider, or skip to use local models only. You can add or update keys anytime in Settings."
      canContinue={hasKey}
      onContinue={onContinue}
      skipLabel="Skip for now"
      onSkip={onContinue}
    >
      <ul className="flex flex-col gap-2">
        {CLOUD_PROVIDERS.map((id) => (
          <ProviderKeyRow key={id} provider={id} value={keys[id]} onEnter={(text) => onEnterKey(id, text)} />
        ))}
      </ul>
      <p className="mt-3 text-ink-soft text-sm">
        A subscription such as ChatGPT Plus or Claude Pro does not include an API key. Keys are paid by use: a
        question mostly costs between one and three cents.
      </p>
      <PrivacyLine>
        A key is kept encrypted on this computer and goes to its own provider only, first for a one-word test
        as soon as you enter it. <WhatIsSent /> With several keys, one provider's model may sum up what you
        said to another's.
      </PrivacyLine>
    </WizardStep>
  );
}
