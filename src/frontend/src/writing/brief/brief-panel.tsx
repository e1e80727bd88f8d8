/*
 * Shows the form for a piece's brief and hands each change to editPiece as it is made. The inputs
 * hold no state of their own: values come from the current piece and return through the writing
 * state. Topic, audience and length sit inside the nested brief, while the identity switch and the
 * release fields belong to the piece itself. The release fields show for press releases only.
 */
import { TextArea, TextField } from '#lib/ui/field.js';
import { Switch } from '#lib/ui/switch.js';
import type { WritingBrief, WritingPiece } from '#shared/writing/writing.js';
import { PressProfileField } from '../press/press-profile-field.js';
import { usePiece, useWriting } from '../state/use-writing.js';
import { ToneProfileField } from '../tone/tone-profile-field.js';
import { LengthField } from './length-field.js';

/** What the piece shall be about, for whom, and how long. */
export function BriefPanel() {
  const piece = usePiece();
  const { editPiece } = useWriting();
  const { brief } = piece;
  // The brief is passed on whole, with the changes laid over it: a new audience goes out together
  // with the present angleNotes and targetLength. Without the spread, editPiece would get a brief
  // that lacks them.
  const editBrief = (changes: Partial<WritingBrief>) => editPiece({ brief: { ...brief, ...changes } });
  return (
    <div className="flex flex-col gap-5">
      <TextArea
        label="What is it about?"
        rows={7}
        maxLength={5000}
        placeholder="What happened, what you think of it, and what readers should take away"
        value={brief.angleNotes}
        onChange={({ target }) => editBrief({ angleNotes: target.value })}
      />
      <TextField
        label="Who will read it?"
        maxLength={500}
        placeholder="Parents, colleagues, the local paper"
        value={brief.audience}
        onChange={({ target }) => editBrief({ audience: target.value })}
      />
      <LengthField value={brief.targetLength} onChange={(targetLength) => editBrief({ targetLength })} />
      <ToneProfileField />
      <Switch
        label="Tell the model who I am"
        hint="The facts about you that you have approved go along, but for those kept from other programs."
        isOn={piece.useIdentityPrimer}
        onChange={(useIdentityPrimer) => editPiece({ useIdentityPrimer })}
      />
      {piece.writingType === 'press_release' && <ReleaseFields piece={piece} />}
    </div>
  );
}

/**
 * Both inputs give an empty string when cleared, which is how their hints' defaults are chosen. A
 * datetime-local value carries no time zone.
 */
function ReleaseFields({ piece }: { piece: WritingPiece }) {
  const { editPiece } = useWriting();
  return (
    <>
      <PressProfileField />
      <TextField
        type="date"
        label="Release date"
        hint="Empty for the day on which the draft is written."
        value={piece.releaseDate}
        onChange={({ target }) => editPiece({ releaseDate: target.value })}
      />
      <TextField
        type="datetime-local"
        label="Embargo until"
        hint="Empty for immediate release."
        value={piece.embargoUntil}
        onChange={({ target }) => editPiece({ embargoUntil: target.value })}
      />
    </>
  );
}
