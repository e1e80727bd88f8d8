/*
 * Edits a word count from 1 upwards in steps of 50, and hands each committed number straight to
 * the caller.
 */
import { NumberField } from '#lib/ui/number-field.js';

/** How many words the piece shall have. */
export function LengthField({ value, onChange }: { value: number; onChange: (words: number) => void }) {
  return (
    <NumberField
      isLive
      label="Length in words"
      range={{ min: 1, step: 50, isZeroNone: true }}
      value={value}
      onCommit={onChange}
    />
  );
}
