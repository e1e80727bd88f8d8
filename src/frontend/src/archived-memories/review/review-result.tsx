import { RotateCcw } from 'lucide-react';
import { useMemo } from 'react';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Row } from '#lib/ui/list/row.js';
import { RowList } from '#lib/ui/list/row-list.js';
import { SelectionBar } from '#lib/ui/list/selection-bar.js';
import { useSelection } from '#lib/ui/list/use-selection.js';
import { Notice } from '#lib/ui/notice.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { TickBox } from '../archived-memory-row.js';
import { ArchivedText } from '../archived-text.js';
import { countMemories, restoreFound } from '../change-archive.js';
import { readBeginning } from '../entry-text.js';
import type { ReviewFindings, useReview } from './use-review.js';

const SURELY_GOOD = 5;
const VERDICTS: Record<number, string> = { 5: 'Surely worth keeping', 4: 'Worth keeping' };

type ReviewResultProps = { review: ReviewFindings } & Pick<
  ReturnType<typeof useReview>,
  'dropCandidates' | 'returnCandidates'
>;

/** What a model would keep, the surest of it ticked. */
export function ReviewResult({ review, dropCandidates, returnCandidates }: ReviewResultProps) {
  const { candidates, totalSampled, reviewed, restoreError } = review;
  const { attempt, isRunning } = useAttempts();
  const keys = useMemo(() => candidates.map(({ id }) => id), [candidates]);
  const best = candidates.filter(({ reviewScore }) => reviewScore === SURELY_GOOD).map(({ id }) => id);
  const selection = useSelection(keys, best);

  const restore = () => {
    const chosen = candidates.filter(({ id }) => selection.has(id));
    const onReturn = () => returnCandidates(chosen);
    return attempt('Restore failed', () => restoreFound(chosen, { onDone: dropCandidates, onReturn }));
  };

  return (
    <div className="flex flex-col gap-3">
      {restoreError && <Notice tone="bad">What it would keep was not restored: {restoreError}</Notice>}
      {totalSampled > 0 && reviewed === 0 && (
        <Notice tone="warning">
          The model could rate none of them. Choose another one under Background Tasks, or try again.
        </Notice>
      )}
      <p role="status" className="text-ink-soft text-sm">
        {describeReview(review)}
      </p>
      {candidates.length > 0 && (
        <RowList
          label="Memories that may be worth keeping"
          bar={
            <SelectionBar selection={selection}>
              <Button size="small" isBusy={isRunning()} onClick={restore}>
                <RotateCcw /> Restore selected
              </Button>
            </SelectionBar>
          }
        >
          {candidates.map(({ id, timestamp, contentSnippet, contentLength, tags, reviewScore }) => {
            const isCut = contentSnippet.length < contentLength;
            const beginning = readBeginning({ content: contentSnippet, tags }, isCut);
            return (
              <Row
                key={id}
                lead={
                  <TickBox
                    name={beginning.name}
                    isTicked={selection.has(id)}
                    onTick={(upToHere) => selection.toggle(id, upToHere)}
                  />
                }
                title={<ArchivedText id={id} beginning={beginning} />}
                facts={
                  <>
                    <span className={reviewScore === SURELY_GOOD ? 'text-good' : 'text-ink-soft'}>
                      {VERDICTS[reviewScore] ?? 'Perhaps worth keeping'}
                    </span>
                    <span>
                      · <RelativeTime time={timestamp} />
                    </span>
                  </>
                }
                isTicked={selection.has(id)}
              />
            );
          })}
        </RowList>
      )}
    </div>
  );
}

function describeReview({ candidates, totalSampled, reviewed, restored }: ReviewFindings): string {
  if (totalSampled === 0) return 'The archive holds nothing of this kind.';
  const read = `${reviewed} of ${countMemories(totalSampled)} read.`;
  if (reviewed === 0) return read;
  const done = restored > 0 ? `${read} ${countMemories(restored)} restored.` : read;
  if (candidates.length === 0) return restored > 0 ? done : `${read} None of them is worth keeping.`;
  return `${done} ${candidates.length === 1 ? 'This one is' : `These ${candidates.length} are`} worth a look:`;
}
