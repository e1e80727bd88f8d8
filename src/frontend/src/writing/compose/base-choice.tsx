/*
 * Draws one radio button for a donor, with its letter beside it. The buttons of the rows share one
 * name, so the browser treats them as one group, but which is checked comes from isBase, and a
 * press only calls onChoose.
 */
import { letterOf } from './donors.js';

/**
 * The position counts from 0: letterOf makes A of 0 and D of 3.
 */
type BaseChoiceProps = { position: number; isBase: boolean; disabled: boolean; onChoose: () => void };

/** A donor's letter, and whether the new piece takes its structure from it. */
export function BaseChoice({ position, isBase, disabled, onChoose }: BaseChoiceProps) {
  return (
    <label
      title="Use as structural skeleton"
      className="flex w-16 shrink-0 cursor-pointer items-center gap-1.5 text-xs"
    >
      <input
        type="radio"
        name="compose-base"
        aria-label={`Draft ${letterOf(position)} is the base`}
        checked={isBase}
        disabled={disabled}
        onChange={onChoose}
        className="accent-sun"
      />
      <span className={isBase ? 'text-sun' : 'text-ink-soft'}>
        {letterOf(position)}
        {isBase && ' base'}
      </span>
    </label>
  );
}
