import { useEffect, useRef, useState } from 'react';
import { sendJson } from '../lib/api.js';
import type { ShowToast } from '../lib/toast.js';
import { FinishStep } from './finish-step.js';
import { ProfileStep } from './profile-step.js';
import { ProviderStep } from './provider-step.js';
import { StepDots } from './step-dots.js';
import { useSetupKeys } from './use-setup-keys.js';
import { useSetupProfile } from './use-setup-profile.js';
import { WelcomeStep } from './welcome-step.js';

type SetupWizardProps = {
  onComplete: () => void;
  onNavigate: (view: string) => void;
  showToast: ShowToast;
  hasView: (view: string) => boolean;
};

/** Lets the new step appear before the keyboard goes to it. */
const FOCUS_DELAY_MS = 100;

/** What a new user sees first. All that is typed stays here, so that going back and forth loses nothing. */
export function SetupWizard({ onComplete, onNavigate, showToast, hasView }: SetupWizardProps) {
  const [step, setStep] = useState(1);
  const [isBusy, setIsBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const { keys, enterKey, saveKeys } = useSetupKeys();
  const { profile, setProfile, saveProfile } = useSetupProfile();
  const card = useRef<HTMLDivElement>(null);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every step has a first field of its own
  useEffect(() => {
    const timer = setTimeout(() => {
      const field = card.current?.querySelector<HTMLElement>('input');
      (field ?? card.current?.querySelector<HTMLElement>('[type="submit"]'))?.focus();
    }, FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, [step]);

  const goTo = (step: number) => {
    setError(null);
    setStep(step);
  };

  /** Goes on only when everything is stored. */
  const save = async (task: () => Promise<void>, failure: string, goOn: () => void) => {
    setError(null);
    setIsBusy(true);
    try {
      await task();
      goOn();
    } catch {
      setError(failure);
    }
    setIsBusy(false);
  };

  const finish = (view?: string) =>
    save(
      () => sendJson('POST', '/api/settings', { setupCompleted: true }),
      'Failed to finalize setup',
      () => {
        showToast('Setup complete');
        if (view) onNavigate(view);
        else onComplete();
      },
    );

  return (
    <main className="h-full overflow-y-auto bg-radial-[at_50%_0%] from-raised to-70% to-transparent px-6 pt-[10vh] pb-6">
      <div className="mx-auto flex max-w-2xl flex-col gap-6">
        <StepDots current={step} />
        <div
          key={step}
          ref={card}
          className="animate-appear rounded-lg border border-line bg-panel p-8 shadow-float"
        >
          {step === 1 && <WelcomeStep onStart={() => goTo(2)} />}
          {step === 2 && (
            <ProviderStep
              keys={keys}
              onEnterKey={enterKey}
              isBusy={isBusy}
              error={error}
              onBack={() => goTo(1)}
              onContinue={() => save(saveKeys, 'Failed to save API keys', () => goTo(3))}
            />
          )}
          {step === 3 && (
            <ProfileStep
              profile={profile}
              onChange={setProfile}
              isBusy={isBusy}
              error={error}
              onBack={() => goTo(2)}
              onSkip={() => goTo(4)}
              onContinue={() => save(saveProfile, 'Failed to save profile', () => goTo(4))}
            />
          )}
          {step === 4 && (
            <FinishStep
              keys={keys}
              hasView={hasView}
              isBusy={isBusy}
              error={error}
              onBack={() => goTo(3)}
              onFinish={finish}
            />
          )}
        </div>
      </div>
    </main>
  );
}
