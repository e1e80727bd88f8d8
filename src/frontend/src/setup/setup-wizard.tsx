import { saveSettings } from '#lib/settings/settings.js';
import { Main } from '#lib/ui/main.js';
import { useWizard } from '#lib/ui/wizard/use-wizard.js';
import { WizardCard } from '#lib/ui/wizard/wizard-card.js';
import { showToast } from '#lib/window/toast.js';
import { FinishStep } from './finish-step.js';
import { ProfileStep } from './profile-step.js';
import { ProviderStep } from './provider-step.js';
import { useSetupKeys } from './use-setup-keys.js';
import { useSetupProfile } from './use-setup-profile.js';
import { WelcomeStep } from './welcome-step.js';

/** What a new user sees first. */
export function SetupWizard({ onDone }: { onDone: (firstView?: string) => void }) {
  const wizard = useWizard(4);
  const { keys, enterKey, saveKeys } = useSetupKeys();
  const { profile, setProfile, saveProfile } = useSetupProfile();

  const finish = async (view?: string) => {
    await saveSettings({ setupCompleted: true });
    showToast('Setup complete');
    onDone(view);
  };

  return (
    <Main className="h-full overflow-y-auto bg-radial-[at_50%_0%] from-raised to-70% to-transparent px-6 pt-[10vh]">
      <div className="mx-auto max-w-2xl pb-6">
        <WizardCard wizard={wizard}>
          {wizard.step === 1 && <WelcomeStep onStart={wizard.goOn} />}
          {wizard.step === 2 && (
            <ProviderStep
              wizard={wizard}
              keys={keys}
              onEnterKey={enterKey}
              onContinue={() => wizard.saveAndGoOn(saveKeys, 'Failed to save API keys')}
            />
          )}
          {wizard.step === 3 && (
            <ProfileStep
              wizard={wizard}
              profile={profile}
              onChange={setProfile}
              onContinue={() => wizard.saveAndGoOn(saveProfile, 'Failed to save profile')}
            />
          )}
          {wizard.step === 4 && (
            <FinishStep
              wizard={wizard}
              keys={keys}
              onFinish={(view) => wizard.saveAndGoOn(() => finish(view), 'Failed to finalize setup')}
            />
          )}
        </WizardCard>
      </div>
    </Main>
  );
}
