import { Copy } from 'lucide-react';
import { SunLoadingOverlay } from '../../lib/sun/sun-loading-overlay.js';
import { Button } from '../../lib/ui/button.js';
import { StopButton } from '../../lib/ui/stop-button.js';
import { copyWithNotice } from '../copy-with-notice.js';
import { useSaveIdentity } from './use-save-identity.js';

type SummaryActionsProps = {
  summary: string;
  /** Told whether the profile has taken the summary up. */
  onSaved?: (isPromoted: boolean) => void;
};

/** What can be done with a portrait that a model has just written. */
export function SummaryActions({ summary, onSaved }: SummaryActionsProps) {
  const saving = useSaveIdentity((isPromoted) => onSaved?.(isPromoted));
  const isSaving = saving.isRunning;
  return (
    <>
      <Button
        onClick={() =>
          void copyWithNotice(summary, {
            success: 'Profile copied to clipboard!',
            failure: 'Failed to copy to clipboard',
          })
        }
      >
        <Copy /> Copy to Clipboard
      </Button>
      <Button disabled={isSaving} onClick={() => void saving.start({ summary })}>
        {isSaving ? 'Saving…' : 'Save as Identity'}
      </Button>
      {isSaving && (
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
