import { type FormEvent, useState } from 'react';
import type { BioRefinement } from '../../../../shared/bios.js';
import { shortenText } from '../../../../shared/cut-text.js';
import { confirm } from '../../lib/confirm.js';
import { useKeptText } from '../../lib/forms/use-form.js';
import { Button } from '../../lib/ui/button.js';
import { TextField } from '../../lib/ui/field.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { ResultPanel } from '../panels/result-panel.js';
import type { BioDocument } from './bio-document.js';

/** As much of an instruction as a question can hold. */
const SHOWN_LENGTH = 60;

/** Has the draft rewritten as the user says, and leads back from there. */
export function BioWorkshop({ document }: { document: BioDocument }) {
  const bio = document.text.state(({ item }) => item);
  const writer = document.state(({ writer }) => writer);
  const [instruction, setInstruction] = useKeptText(`bio-instruction/${bio.id}`);
  const [isHistoryOpen, setIsHistoryOpen] = useState(false);
  const history = bio.refinementHistory ?? [];

  const refine = async (event: FormEvent) => {
    event.preventDefault();
    if (instruction.trim() && (await document.refine(instruction.trim()))) setInstruction('');
  };
  const rollBack = async (entry: BioRefinement) => {
    const { instruction } = entry;
    const isWanted = await confirm({
      title: 'Roll back the draft?',
      message: `Roll back to the version before "${shortenText(instruction, SHOWN_LENGTH)}"?`,
      confirmLabel: 'Roll back',
    });
    if (isWanted) await document.text.replace((bio) => ({ ...bio, draft: entry.before }));
  };

  return (
    <>
      <form onSubmit={refine} className="flex items-end gap-2 border-line border-t bg-panel px-4 py-3">
        <TextField
          className="flex-1"
          label="Lumora workshop"
          placeholder="Warmer, and lead with the sailing…"
          value={instruction}
          disabled={writer === 'refine'}
          onChange={({ target }) => setInstruction(target.value)}
        />
        <Button
          type="submit"
          className="h-9"
          isBusy={writer === 'refine'}
          disabled={writer !== null || !instruction.trim() || !bio.draft.trim()}
        >
          {writer === 'refine' ? 'Refining…' : 'Refine'}
        </Button>
      </form>
      {history.length > 0 && (
        <ResultPanel
          title="Revision History"
          facts={history.length}
          isOpen={isHistoryOpen}
          onToggle={setIsHistoryOpen}
        >
          <ul className="flex flex-col">
            {history.toReversed().map((entry) => (
              <li key={entry.id} className="flex items-start gap-3 border-line border-b py-2 last:border-b-0">
                <span className="min-w-0 flex-1 break-words text-sm">{entry.instruction}</span>
                <span className="shrink-0 pt-0.5 text-ink-faint text-xs">
                  <RelativeTime time={entry.timestamp} />
                </span>
                <Button size="small" disabled={writer !== null} onClick={() => void rollBack(entry)}>
                  Roll back
                </Button>
              </li>
            ))}
          </ul>
        </ResultPanel>
      )}
    </>
  );
}
