import { useId, useMemo } from 'react';
import { classNames } from '#lib/ui/class-names.js';
import type { DiffHunk, HunkDecisions } from '../revisions/diff-hunks.js';
import { toMarkedLines } from './marked-lines.js';

type MarkedTextProps = {
  hunks: readonly DiffHunk[];
  decisions: HunkDecisions;
  onDecide: (decisions: HunkDecisions) => void;
};

const LINES = {
  title: 'font-semibold text-2xl leading-tight',
  heading: 'mt-8 font-semibold text-xl leading-snug',
  item: 'list-item list-disc',
  text: '',
};

/** The draft in which words are struck out and others are new. A press on either says which of them stay. */
export function MarkedText({ hunks, decisions, onDecide }: MarkedTextProps) {
  const name = useId();
  const lines = useMemo(() => toMarkedLines(hunks), [hunks]);
  // One change may have words in several places, and one of them stands for it.
  const named = new Set<string>();
  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <div className="mx-auto flex max-w-[46rem] flex-col gap-3.5 px-8 pt-6 pb-24 text-lg leading-[1.65]">
        {lines.map(({ look, depth, parts }, index) => (
          <p
            // biome-ignore lint/suspicious/noArrayIndexKey: lines may repeat, and none has a state of its own
            key={index}
            dir="auto"
            style={{ marginInlineStart: `${depth * 1.5}rem` }}
            className={classNames('break-words', LINES[look])}
          >
            {parts.map(({ text, change }, place) => {
              if (!change) return text;
              const { id, isNew } = change;
              const isUsed = decisions[id] !== 'rejected';
              const isFirst = !named.has(id);
              named.add(id);
              const Mark = isNew ? 'ins' : 'del';
              return (
                <label
                  // biome-ignore lint/suspicious/noArrayIndexKey: as above
                  key={place}
                  htmlFor={`${name}${id}`}
                  title={isUsed ? 'Keep my words' : 'Use the change'}
                  className="relative cursor-pointer rounded-sm [label+&]:ml-0.5 has-focus-visible:outline-2 has-focus-visible:outline-sun"
                >
                  {isFirst && (
                    <input
                      id={`${name}${id}`}
                      type="checkbox"
                      aria-label={`Use the change: ${text}`}
                      checked={isUsed}
                      onChange={() => onDecide({ ...decisions, [id]: isUsed ? 'rejected' : 'accepted' })}
                      className="sr-only"
                    />
                  )}
                  <Mark
                    className={classNames(
                      'rounded-sm',
                      isNew === isUsed
                        ? classNames('no-underline', isUsed ? 'bg-good/20' : 'bg-raised')
                        : 'text-ink-faint line-through decoration-bad/70',
                    )}
                  >
                    {text}
                  </Mark>
                </label>
              );
            })}
          </p>
        ))}
      </div>
    </div>
  );
}
