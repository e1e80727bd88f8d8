import { useId, useMemo, useState } from 'react';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { countOf } from '#lib/words/count-of.js';
import type { DiffHunk, HunkDecisions } from '../revisions/diff-hunks.js';
import { toMarkedLines } from './marked-lines.js';
import { splitSections } from './sections.js';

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

/**
 * The draft in which words are struck out and others are new. A press on either says which of them stay. What stands far from
 * all of them is folded: a book has hundreds of pages around a few changes.
 */
export function MarkedText({ hunks, ...deciding }: MarkedTextProps) {
  const sections = useMemo(() => splitSections(hunks), [hunks]);
  const [unfolded, setUnfolded] = useState<ReadonlySet<number>>(new Set());
  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <div className="mx-auto flex max-w-[46rem] flex-col gap-3.5 px-8 pt-6 pb-24 text-lg leading-[1.65]">
        {sections.map(({ hunks, foldedCount }, index) =>
          foldedCount > 0 && !unfolded.has(index) ? (
            <Button
              // biome-ignore lint/suspicious/noArrayIndexKey: the sections of a text keep their places
              key={index}
              size="small"
              look="quiet"
              className="self-center"
              onClick={() => setUnfolded(new Set(unfolded).add(index))}
            >
              Show {countOf(foldedCount, 'paragraph')} without changes
            </Button>
          ) : (
            // biome-ignore lint/suspicious/noArrayIndexKey: as above
            <MarkedLines key={index} hunks={hunks} {...deciding} />
          ),
        )}
      </div>
    </div>
  );
}

function MarkedLines({ hunks, decisions, onDecide }: MarkedTextProps) {
  const name = useId();
  const lines = useMemo(() => toMarkedLines(hunks), [hunks]);
  // One change may have words in several places, and one of them stands for it.
  const named = new Set<string>();
  return (
    <>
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
    </>
  );
}
