import { X } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { useRemoval } from '#lib/forms/use-removal.js';
import { Button, IconButton } from '#lib/ui/button.js';
import type { GuidedQuestion } from '#shared/profile/guided-profile.js';
import { cleanRows, type GuidedAnswerDraft, toRows } from './guided-answers.js';

const DEFAULT_ROWS = 5;

type GuidedListAnswerProps = {
  question: GuidedQuestion;
  answer: GuidedAnswerDraft;
  onChange: (rows: string[]) => void;
  /** No further row can follow. */
  onDone: () => void;
};

/** An answer of several items, each in a row of its own. */
export function GuidedListAnswer({ question, answer, onChange, onDone }: GuidedListAnswerProps) {
  const rows = toRows(answer);
  const max = question.listMax || DEFAULT_ROWS;
  const lastField = useRef<HTMLInputElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a row that comes or goes leaves the keyboard to the last one
  useEffect(() => lastField.current?.focus(), [rows.length]);

  const remove = useRemoval({ entries: rows, onChange, nameOf: (row) => row, max });
  const onKeyDown = (event: KeyboardEvent, index: number) => {
    if (event.key === 'Enter') {
      event.preventDefault();
      if (rows.length < max && rows[index]?.trim()) onChange([...rows, '']);
      else onDone();
    }
    if (event.key === 'Backspace' && rows[index] === '' && rows.length > 1) {
      event.preventDefault();
      remove(index);
    }
  };

  return (
    <div className="flex flex-col gap-2">
      {rows.map((row, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows have no other identity, and may say the same
        <div key={index} className="flex items-center gap-2">
          <span className="w-5 text-right text-ink-faint tabular-nums">{index + 1}.</span>
          <input
            ref={index === rows.length - 1 ? lastField : undefined}
            aria-label={`${question.prompt} ${index + 1}`}
            value={row}
            placeholder={index === 0 ? question.placeholder : undefined}
            onChange={(event) => onChange(rows.with(index, event.target.value))}
            onKeyDown={(event) => onKeyDown(event, index)}
            className="h-10 min-w-0 flex-1 rounded-md border border-line-strong bg-panel px-4 text-lg placeholder:text-ink-faint hover:border-ink-faint"
          />
          {rows.length > 1 && (
            <IconButton label={`Remove ${index + 1}`} onClick={() => remove(index)}>
              <X />
            </IconButton>
          )}
        </div>
      ))}
      <div className="flex h-7 items-center gap-3 pl-7">
        {rows.length < max && (
          <Button look="quiet" size="small" className="-ml-2.5" onClick={() => onChange([...rows, ''])}>
            + Add another ({cleanRows(rows).length}/{max})
          </Button>
        )}
      </div>
    </div>
  );
}
