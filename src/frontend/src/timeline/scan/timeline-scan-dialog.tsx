/*
 * Lets the user choose between a quick and a full scan and explains what each costs. The choice
 * stays in the dialog until the start button hands it to `onStart`; running the scan and closing
 * the dialog are left to the caller.
 */
import { useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { ChoiceCards } from '#lib/ui/choice-cards.js';
import { Dialog } from '#lib/ui/dialog.js';
import type { TimelineScanMode } from '#shared/profile/timeline.js';

type TimelineScanDialogProps = {
  /**
   * Marks the start button as busy while the request to start is under way.
   */
  isStarting: boolean;
  onStart: (mode: TimelineScanMode) => void;
  onClose: () => void;
};

/**
 * `as const` keeps each `value` as the literal 'quick' or 'full' rather than any string, so it
 * fits the type of the mode. The figures in the texts are only words for the user: `onStart`
 * passes on the mode and no sizes, so changing them here changes no scan.
 */
const MODES = [
  {
    value: 'quick',
    label: 'Quick scan',
    detail:
      'Samples up to ~80 memories using chronology-focused queries (moved, graduated, published, etc.). Takes ~15-30 seconds and a small number of LLM calls. Re-runnable: each pass skips memories already scanned.',
  },
  {
    value: 'full',
    label: 'Full scan',
    detail: (
      <>
        Processes every unscanned memory in your store in batches of 30. Incremental — subsequent runs only
        look at memories added since the last full scan.
        <span className="mt-2 block text-sun">
          ⚠ For large stores (50k+ memories), expect several hours of runtime and a noticeable token cost. It
          runs beside your work: cancel anytime here, or under Tasks → Background.
        </span>
      </>
    ),
  },
] as const;

export function TimelineScanDialog({ isStarting, onStart, onClose }: TimelineScanDialogProps) {
  // The quick scan is chosen at first, so the long and costly one has to be picked on purpose. The
  // start button's label follows this value.
  const [mode, setMode] = useState<TimelineScanMode>('quick');
  return (
    <Dialog
      isOpen
      title="Scan for timeline events"
      description="Choose how much of your memory store to analyze. Nothing is added to your timeline until you accept it."
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>Cancel</Button>
          <Button look="primary" isBusy={isStarting} onClick={() => onStart(mode)}>
            {mode === 'quick' ? 'Start quick scan' : 'Start full scan'}
          </Button>
        </>
      }
    >
      <ChoiceCards label="How much" options={MODES} value={mode} onChange={setMode} />
    </Dialog>
  );
}
