/*
 * Shows the dialog in which donors, writing type and guidance are chosen and the composing is
 * started or stopped. It holds no state of its own: useCompose keeps the choices, and the whole
 * composition is passed down to DonorPieces or DonorUploads, whichever fits the mode. What they
 * change comes back through the same object, so the footer, the lists and the request agree on the
 * donors and the base.
 */
import { Badge } from '#lib/ui/badge.js';
import { Button } from '#lib/ui/button.js';
import { ChoiceCards } from '#lib/ui/choice-cards.js';
import { Dialog } from '#lib/ui/dialog.js';
import { TextArea } from '#lib/ui/field.js';
import { Select } from '#lib/ui/select.js';
import { StopButton } from '#lib/ui/stop-button.js';
import { ErrandText } from '#lib/work/errand-text.js';
import { nameStep } from '../state/writing-requests.js';
import { WRITING_TYPES } from '../writing-types.js';
import { DonorPieces } from './donor-pieces.js';
import { DonorUploads } from './donor-uploads.js';
import { letterOf } from './donors.js';
import { type ComposeMode, type Composition, useCompose } from './use-compose.js';

/**
 * The value decides which list of donors is drawn and, in useCompose, which of the two kinds of
 * request is sent.
 */
const MODES: { value: ComposeMode; label: string; detail: string }[] = [
  {
    value: 'from-pieces',
    label: 'From existing pieces',
    detail: 'Inherits tone, sources, keyword from base',
  },
  { value: 'from-uploads', label: 'From uploads', detail: 'For drafts written outside Kestrelbay' },
];

/** Makes a new piece of two to four drafts. */
export function ComposeDialog({ onClose }: { onClose: () => void }) {
  // onClose goes in here as well, because a composed piece that arrives in time closes the dialog
  // without a press.
  const composition = useCompose(onClose);
  const { mode, composing, isComposing, donorCount, error } = composition;
  // Cancel and the dialog's own ways of closing both go through leave, so neither can drop the
  // choices without its check.
  const close = () => composition.leave(onClose);

  return (
    <Dialog
      isOpen
      title="Compose from Drafts"
      badge={<Badge tone="violet">Experimental</Badge>}
      description="Synthesize a new piece from 2-4 donor drafts. Output is a starting point, not a guarantee of improvement — sometimes the best donor wins."
      closesOnPressOutside={false}
      onClose={close}
      failure={error}
      footer={
        <>
          <p role="status" className="mr-auto self-center text-ink-faint text-sm">
            {describeReadiness(composition)}
          </p>
          {composing.isRunning ? (
            <StopButton errand={composing} size="normal" />
          ) : (
            <Button onClick={close}>Cancel</Button>
          )}
          <Button
            look="primary"
            isBusy={isComposing}
            disabled={donorCount < 2}
            onClick={() => void composition.compose()}
          >
            {isComposing ? 'Composing…' : 'Compose'}
          </Button>
        </>
      }
    >
      <ErrandText errand={nameStep('compose')}>
        <div className="flex flex-col gap-5">
          <ChoiceCards
            label="Donors"
            options={MODES}
            value={mode}
            disabled={isComposing}
            onChange={composition.changeMode}
          />
          <Select
            label="Writing Type"
            options={WRITING_TYPES}
            value={composition.writingType}
            disabled={isComposing}
            onChange={(value) => {
              // The value is looked up in the list to get it back with its narrower type. One that
              // is not in the list changes nothing.
              const chosen = WRITING_TYPES.find((type) => type.value === value);
              if (chosen) composition.changeWritingType(chosen.value);
            }}
          />
          {mode === 'from-pieces' ? (
            <DonorPieces composition={composition} />
          ) : (
            <DonorUploads composition={composition} />
          )}
          <TextArea
            label="Guidance (how to synthesize)"
            rows={5}
            maxLength={4000}
            disabled={isComposing}
            placeholder="e.g. Use Draft A's argument structure throughout. Lift Draft B's closing image (the 'memory worth keeping' lines). Tone closer to A — more essayistic, less product-forward. Keep A's opening framing about memory vs. relationship."
            hint={`Specific is better than vague. "Use A's structure + B's closer" works; "make it good" doesn't.`}
            value={composition.guidance}
            onChange={({ target }) => composition.setGuidance(target.value)}
          />
        </div>
      </ErrandText>
    </Dialog>
  );
}

/**
 * The line in the footer, which is a status so that screen readers hear it change. It counts by
 * the same minimum of two that enables the Compose button.
 */
function describeReadiness({ mode, donorCount, baseIndex }: Composition): string {
  // With one upload this gives 1 and “Need 1 more draft to compose”, and without a piece it gives
  // 2 and “Need 2 more pieces to compose”. From two donors on it is zero or less.
  const missing = 2 - donorCount;
  // Three donors with a baseIndex of 1 read “Ready — 3 donors, base: B”.
  if (missing <= 0) return `Ready — ${donorCount} donors, base: ${letterOf(baseIndex)}`;
  const noun = mode === 'from-uploads' ? 'draft' : 'piece';
  return `Need ${missing} more ${noun}${missing === 1 ? '' : 's'} to compose`;
}
