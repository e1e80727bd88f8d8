import { useState } from 'react';
import { TextField } from '#lib/ui/field.js';

/** How many words the piece shall have. An empty field waits for its number. */
export function LengthField({ value, onChange }: { value: number; onChange: (words: number) => void }) {
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <TextField
      type="number"
      min={50}
      step={50}
      label="Length in words"
      value={typed ?? value}
      onChange={({ target }) => {
        setTyped(target.value);
        const words = Math.round(Number(target.value));
        if (words > 0) onChange(words);
      }}
      onBlur={() => setTyped(null)}
    />
  );
}
