/*
 * Takes an instruction in plain words and has the server rewrite the draft by it. The instruction
 * is kept per bio, and is cleared once `refine` reports a new draft.
 */
import type { FormEvent } from 'react';
import { useKeptText } from '#lib/forms/use-form.js';
import { Button } from '#lib/ui/button.js';
import { TextField } from '#lib/ui/field.js';
import type { BioDocument } from './bio-document.js';

/** Has the draft rewritten as the user says. */
export function BioWorkshop({ document }: { document: BioDocument }) {
  const { id, draft } = document.text.state(({ item }) => item);
  const writer = document.state(({ writer }) => writer);
  // The id in the key keeps the instruction for one bio from turning up in another.
  const [instruction, setInstruction] = useKeptText(`bio-instruction/${id}`);
  const refine = async (event: FormEvent) => {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault();
    // After a failure, a stop or a lock `refine` gives false and the words stay for another try.
    if (instruction.trim() && (await document.refine(instruction.trim()))) setInstruction('');
  };
  return (
    <form
      onSubmit={refine}
      className="mx-auto flex w-full max-w-[46rem] items-end gap-2 border-line border-t px-8 py-4"
    >
      <TextField
        className="flex-1"
        label="Lumora workshop"
        placeholder="What shall be different? Warmer, and begin with the sailing…"
        value={instruction}
        disabled={writer === 'refine'}
        onChange={({ target }) => setInstruction(target.value)}
      />
      <Button
        type="submit"
        className="h-9"
        isBusy={writer === 'refine'}
        disabled={writer !== null || !instruction.trim() || !draft.trim()}
      >
        {writer === 'refine' ? 'Refining…' : 'Refine'}
      </Button>
    </form>
  );
}
