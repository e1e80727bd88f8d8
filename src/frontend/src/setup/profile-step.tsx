import { Button } from '../lib/ui/button.js';
import { TextField } from '../lib/ui/field.js';
import { SetupStep } from './setup-step.js';
import type { SetupProfile } from './use-setup-profile.js';

type ProfileStepProps = {
  profile: SetupProfile;
  onChange: (profile: SetupProfile) => void;
  isBusy: boolean;
  error: string | null;
  onBack: () => void;
  onSkip: () => void;
  onContinue: () => void;
};

export function ProfileStep({
  profile,
  onChange,
  isBusy,
  error,
  onBack,
  onSkip,
  onContinue,
}: ProfileStepProps) {
  return (
    <SetupStep
      title="Your Profile"
      description="This helps your AI assistants personalize conversations to you."
      error={error}
      isBusy={isBusy}
      onBack={onBack}
      onContinue={onContinue}
      actions={
        <>
          <Button look="quiet" disabled={isBusy} onClick={onSkip}>
            Skip
          </Button>
          <Button type="submit" look="primary" disabled={isBusy}>
            {isBusy ? 'Saving...' : 'Continue'}
          </Button>
        </>
      }
    >
      <TextField
        label="Your name"
        placeholder="How should your AI remember you?"
        value={profile.name}
        // The name of the profile is a proposal: typing replaces it.
        onFocus={(event) => event.target.select()}
        onChange={(event) => onChange({ ...profile, name: event.target.value })}
      />
      <TextField
        label="Profession (optional)"
        placeholder="e.g. Software Engineer, Designer, Student..."
        value={profile.profession}
        onChange={(event) => onChange({ ...profile, profession: event.target.value })}
      />
    </SetupStep>
  );
}
