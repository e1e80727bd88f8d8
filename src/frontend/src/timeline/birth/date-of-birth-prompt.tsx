/*
 * Renders a form with digit fields for year, month and day, through which a date of birth is
 * saved, changed or cleared. What is typed is held as text and checked on submit; a mistake is
 * shown until the next change of a field. A date without a mistake is put into its stored form and
 * sent to the settings. Saving and clearing share one function, which closes the form after
 * success.
 */
import { ChartNoAxesGantt } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { saveSettings } from '#lib/settings/settings.js';
import { Button } from '#lib/ui/button.js';
import { DigitsInput } from '#lib/ui/digits-input.js';
import { showToast } from '#lib/window/toast.js';
import { checkBirthDate, type TypedDate, writeBirthDate } from './birth-date.js';

type DateOfBirthPromptProps = {
  initial: string | null;
  /**
   * True leaves the focus where it is, makes the form ignore Escape, and lets the last button call
   * onDismiss in place of onClose.
   */
  isFirstTime: boolean;
  onClose: () => void;
  /** The user does not want to be asked. */
  onDismiss: () => void;
};

/**
 * The length of a placeholder is also handed to its field as the number of digits, YYYY giving 4
 * and MM giving 2, so a change of these words changes that number too.
 */
const PARTS = [
  { part: 'year', label: 'Year of birth', placeholder: 'YYYY', width: 'w-16' },
  { part: 'month', label: 'Month of birth', placeholder: 'MM', width: 'w-12' },
  { part: 'day', label: 'Day of birth', placeholder: 'DD', width: 'w-12' },
] as const;

export function DateOfBirthPrompt({ initial, isFirstTime, onClose, onDismiss }: DateOfBirthPromptProps) {
  // 1980-05-04 comes apart into 1980, 05 and 04; without a date the fields begin empty. This runs
  // at mount, so a later change of initial leaves the typed text alone.
  const [typed, setTyped] = useState<TypedDate>(() => {
    const [year = '', month = '', day = ''] = initial?.split('-') ?? [];
    return { year, month, day };
  });
  const [mistake, setMistake] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts();
  const isSaving = isRunning();

  // Null clears the stored date. After a failure the form stays open with what was typed, ready
  // for another try.
  const save = async (userDateOfBirth: string | null) => {
    const isSaved = await attempt('The date of birth was not saved', async () => {
      await saveSettings({ userDateOfBirth });
      showToast(userDateOfBirth ? 'Date of birth saved' : 'Date of birth cleared', 2500, 'success');
    });
    if (isSaved) onClose();
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    const found = checkBirthDate(typed);
    setMistake(found);
    // The check has to come first, because writeBirthDate pads and joins whatever it is given.
    if (!found) void save(writeBirthDate(typed));
  };

  return (
    <form
      aria-label="Date of birth"
      onSubmit={submit}
      onKeyDown={(event) => event.key === 'Escape' && !isFirstTime && onClose()}
      className="flex max-w-full animate-appear flex-col gap-3 rounded-lg border border-line-strong bg-panel px-5 py-4"
    >
      <p className="flex items-center gap-2.5 text-ink-soft text-sm">
        <ChartNoAxesGantt aria-hidden className="size-4 shrink-0 text-sun" />
        {isFirstTime
          ? 'Your date of birth anchors the left edge of the timeline. Optional.'
          : 'Edit your date of birth.'}
      </p>
      <div className="flex flex-wrap items-center gap-2">
        {PARTS.map(({ part, label, placeholder, width }, index) => (
          <span key={part} className="flex items-center gap-2 text-ink-faint">
            {index > 0 && <span aria-hidden>/</span>}
            <DigitsInput
              aria-label={label}
              aria-invalid={mistake !== null}
              autoFocus={index === 0 && !isFirstTime}
              placeholder={placeholder}
              value={typed[part]}
              disabled={isSaving}
              length={placeholder.length}
              onChange={(digits) => {
                setTyped({ ...typed, [part]: digits });
                setMistake(null);
              }}
              className={`${width} h-8`}
            />
          </span>
        ))}
        <span className="ml-auto flex gap-2 pl-4">
          <Button type="submit" disabled={isSaving}>
            Save
          </Button>
          {initial && (
            <Button look="quiet" title="Remove date of birth" disabled={isSaving} onClick={() => save(null)}>
              Clear
            </Button>
          )}
          <Button look="quiet" disabled={isSaving} onClick={isFirstTime ? onDismiss : onClose}>
            {isFirstTime ? 'Not now' : 'Cancel'}
          </Button>
        </span>
      </div>
      {mistake && (
        <p role="alert" className="text-bad text-xs">
          {mistake}
        </p>
      )}
    </form>
  );
}
