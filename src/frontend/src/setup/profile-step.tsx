import { TextField } from '#lib/ui/field.js';
import type { Wizard } from '#lib/ui/wizard/use-wizard.js';
import { WizardStep } from '#lib/ui/wizard/wizard-step.js';
import type { UserIdentity } from '#shared/profile/user-profile.js';

type ProfileStepProps = {
  wizard: Wizard;
  profile: UserIdentity;
  onChange: (profile: UserIdentity) => void;
  onContinue: () => void;
};

export function ProfileStep({ wizard, profile, onChange, onContinue }: ProfileStepProps) {
  return (
    <WizardStep
      wizard={wizard}
      title="Your Profile"
      description="This helps your AI assistants personalize conversations to you."
      skipLabel="Skip"
      onContinue={onContinue}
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
    </WizardStep>
  );
}
