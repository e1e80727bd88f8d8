import { Cpu, Download, type LucideIcon, Waypoints } from 'lucide-react';
import { useSettings } from '#lib/settings/settings.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import type { Wizard } from '#lib/ui/wizard/use-wizard.js';
import { WizardStep } from '#lib/ui/wizard/wizard-step.js';
import { CLOUD_PROVIDERS, MAKERS } from '#shared/models/catalog.js';
import { PrivacyLine } from './privacy-line.js';
import { findKeyFault, type SetupKeys } from './use-setup-keys.js';
import { WhatIsSent } from './what-is-sent.js';

type FinishStepProps = {
  wizard: Wizard;
  keys: SetupKeys;
  /** Called with the screen to begin on, when the user has chosen one. */
  onFinish: (view?: string) => void;
};

const BEGINNINGS: { view: string; icon: LucideIcon; title: string; description: string }[] = [
  {
    view: 'flows',
    icon: Waypoints,
    title: 'Start a conversation',
    description: 'With the model you like',
  },
  {
    view: 'ingestion',
    icon: Download,
    title: 'Bring in past chats',
    description: 'So that your models remember them',
  },
  {
    view: 'localModels',
    icon: Cpu,
    title: 'Get a local model',
    description: 'It runs on this computer and costs nothing',
  },
];

export function FinishStep({ wizard, keys, onFinish }: FinishStepProps) {
  const { data: settings } = useSettings();
  const saved = CLOUD_PROVIDERS.filter((id) => keys[id].isSaved);
  // Without a key, nobody would answer.
  const beginnings = BEGINNINGS.filter(({ view }) => view !== 'flows' || saved.length > 0);
  return (
    <WizardStep
      wizard={wizard}
      title="You’re all set"
      description={
        saved.length > 0
          ? `Your keys are saved: ${saved.map((id) => MAKERS[id]).join(', ')}.`
          : 'No provider is connected yet. To talk with a model, add a key under Tools → API Providers at any time.'
      }
      continueLabel="Open Kestrelbay"
      onContinue={() => onFinish()}
    >
      {saved.map((id) => {
        const fault = findKeyFault(keys[id]);
        return (
          fault && (
            <Notice key={id} tone="warning">
              The test of your {MAKERS[id]} key failed. {fault}
            </Notice>
          )
        );
      })}
      {beginnings.length > 0 && (
        <div className="grid auto-cols-fr grid-flow-col gap-3">
          {beginnings.map(({ view, icon: Icon, title, description }) => (
            <Button
              key={view}
              disabled={wizard.isBusy}
              onClick={() => onFinish(view)}
              className="h-auto! flex-col items-start! justify-start! whitespace-normal! p-4! text-left"
            >
              <Icon aria-hidden className="text-sun" />
              <span className="font-medium">{title}</span>
              <span className="text-ink-faint">{description}</span>
            </Button>
          ))}
        </div>
      )}
      <PrivacyLine>
        Your projects and memories are kept on this computer. <WhatIsSent />{' '}
        {settings?.autoUpdateEnabled &&
          'Every few hours Kestrelbay checks for a new version; Settings can turn that off.'}
        {settings?.autoUpdateEnabled === false &&
          'Kestrelbay checks for a new version only when you ask it to.'}
      </PrivacyLine>
    </WizardStep>
  );
}
