import type { PressProfile, WritingPiece } from '#shared/writing/writing.js';
import type { Revision } from '#shared/writing/writing-steps.js';
import { injectPressDatelineCity, stripPressReleaseTail } from '../press-release/tail.js';

const SHORTEST_TAIL = 50;

const TAIL_NOTE =
  "Tail strip: the refiner added (or preserved) About/Media Contact/### sections that don't belong in the body — these were removed because Finalize appends them deterministically from your Press Profile. The revised draft now correctly ends at the closing line of the body.";

/** Puts right what models do to press releases whatever they are told. Gives what the user is told of it. */
export function fixRelease(
  result: Revision,
  { draft }: Pick<WritingPiece, 'draft'>,
  pressProfile: PressProfile | null,
): string[] {
  const notes: string[] = [];
  const body = stripPressReleaseTail(result.revisedDraft, pressProfile, draft);
  // A draft that is nothing but a tail stays: applied, an empty one would take the user's text away.
  if (body.trim()) {
    if (result.revisedDraft.length - body.length > SHORTEST_TAIL) notes.push(TAIL_NOTE);
    result.revisedDraft = body;
  }
  result.revisedDraft = injectPressDatelineCity(result.revisedDraft, pressProfile);
  return notes;
}
