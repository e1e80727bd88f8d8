import { type ChangeEvent, type Dispatch, type KeyboardEvent, type SetStateAction, useState } from 'react';
import { REASON_ALONE } from '../server/explain-failure.js';
import { useAttempts } from '../server/use-attempts.js';

/** The text with its setter: from `useState`, or from `useKeptText` where it shall outlive the field. */
export type TextState = readonly [string, Dispatch<SetStateAction<string>>];

type TextEntryOptions = {
  /** Takes the text without the blanks around it. Where it rejects, the text stays and the reason is shown. */
  onCommit: (text: string) => unknown;
  onCancel?: () => void;
  /** Called at Enter in an empty field, where else nothing happens. */
  onEmpty?: () => void;
  /** The next text may be handed over before this one is taken. */
  isRepeated?: boolean;
};

/** One line of text that Enter hands over and Escape gives up. */
export function useTextEntry(
  [text, setText]: TextState,
  { onCommit, onCancel, onEmpty, isRepeated = false }: TextEntryOptions,
) {
  const [error, setError] = useState<string | null>(null);
  const { attempt, isRunning } = useAttempts(setError);
  const isBusy = isRunning();
  const trimmed = text.trim();

  const commit = async () => {
    if (!trimmed) return onEmpty?.();
    await attempt(REASON_ALONE, async () => onCommit(trimmed), isRepeated ? trimmed : undefined);
  };

  const input = {
    value: text,
    'aria-invalid': error !== null,
    onChange: (event: ChangeEvent<HTMLInputElement>) => setText(event.target.value),
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key === 'Enter') {
        event.preventDefault();
        commit();
      }
      if (event.key === 'Escape' && onCancel) {
        event.stopPropagation();
        onCancel();
      }
    },
  };
  return { error, isBusy, canCommit: trimmed !== '' && (isRepeated || !isBusy), commit, input };
}
