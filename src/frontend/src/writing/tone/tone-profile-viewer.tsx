/*
 * Shows a stored tone profile and can discard it after a confirmation. Discarding deletes it on
 * the server, takes it off the open piece if it was in use there, has the profile lists loaded
 * again and closes the dialog, in that order.
 */
import { reloadAnswers } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Dialog } from '#lib/ui/dialog.js';
import { confirm } from '#lib/window/confirm.js';
import { formatDay } from '#lib/words/format-times.js';
import { nameModel } from '#lib/words/model-names.js';
import type { ToneProfile } from '#shared/writing/writing.js';
import { useWriting } from '../state/use-writing.js';
import { askWriting } from '../state/writing-requests.js';
import { TONE_PROFILES } from './use-tone-editor.js';
import { VoiceDescription } from './voice-description.js';

export function ToneProfileViewer({ profile, onClose }: { profile: ToneProfile; onClose: () => void }) {
  const writing = useWriting();
  const { id, label } = profile;

  const discard = async () => {
    const isDone = await confirm({
      title: 'Discard this tone profile?',
      message: `Discard the tone profile "${label}"? The analyzed signals will be deleted; you'd have to re-supply the original samples to recreate it.`,
      confirmLabel: 'Discard',
      isDestructive: true,
      // The deletion runs as the work of the confirmation, and the steps below happen only if that
      // reports it done.
      work: () => askWriting(`${TONE_PROFILES}/${id}`, { failure: 'Discard failed', method: 'DELETE' }),
    });
    if (!isDone) return;
    // The piece is read now and not at render, since the choice may have changed while the
    // question stood open. Without this step the piece would go on naming a deleted profile.
    if (writing.readPiece()?.toneProfileId === id) void writing.savePiece({ toneProfileId: null });
    void reloadAnswers(TONE_PROFILES);
    onClose();
  };

  return (
    <Dialog
      isOpen
      title={label}
      description={describeOrigin(profile)}
      onClose={onClose}
      footer={
        <>
          <Button look="danger" className="mr-auto" onClick={() => void discard()}>
            Discard Profile
          </Button>
          <Button onClick={onClose}>Close</Button>
        </>
      }
    >
      <VoiceDescription voice={profile.profile ?? {}} />
    </Dialog>
  );
}

/**
 * Joins the facts into one line, such as 'blog post · Analyzed … · 1 sample · ~4,200 chars'. A
 * missing character count reads as 0, and a missing model is filtered out along with its
 * separator.
 */
function describeOrigin({
  writingType,
  analyzedAt,
  sampleSize,
  sampleCharCount,
  model,
}: ToneProfile): string {
  return [
    writingType.replace(/_/g, ' '),
    `Analyzed ${formatDay(analyzedAt)}`,
    `${sampleSize} sample${sampleSize === 1 ? '' : 's'}`,
    `~${(sampleCharCount ?? 0).toLocaleString()} chars`,
    model && nameModel(model),
  ]
    .filter(Boolean)
    .join(' · ');
}
