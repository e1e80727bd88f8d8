import { type ComponentProps, useState } from 'react';
import { SunLoadingOverlay } from '#lib/sun/sun-loading-overlay.js';
import { Button } from '#lib/ui/button.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { useSaveIdentity } from './use-save-identity.js';

type SaveIdentityButtonProps = {
  look?: ComponentProps<typeof Button>['look'];
  size?: 'small' | 'normal';
  summary: string;
  /** Told whether the profile has taken the summary up. */
  onSaved?: (isPromoted: boolean) => void;
};

export function SaveIdentityButton({ summary, onSaved, look, size = 'normal' }: SaveIdentityButtonProps) {
  const saving = useSaveIdentity((isPromoted) => onSaved?.(isPromoted));
  /** There may be several of these buttons, and who comes back later has not come to wait. */
  const [isWaiting, setIsWaiting] = useState(false);
  const save = async () => {
    setIsWaiting(true);
    if (!(await saving.start({ summary }))) setIsWaiting(false);
  };
  return (
    <>
      <Button look={look} size={size} disabled={saving.isRunning} onClick={() => void save()}>
        {saving.isRunning ? 'Saving…' : 'Save as Identity'}
      </Button>
      <StopButton errand={saving} size={size} />
      {isWaiting && saving.isRunning && (
        <SunLoadingOverlay
          message="Saving Identity… please wait."
          submessage="Extracting structured profile fields from your summary."
        >
          <StopButton errand={saving} size="normal" />
        </SunLoadingOverlay>
      )}
    </>
  );
}
