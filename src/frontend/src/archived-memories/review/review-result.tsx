import { RotateCcw } from 'lucide-react';
import { useMemo } from 'react';
import { Badge } from '../../lib/ui/badge.js';
import { Button } from '../../lib/ui/button.js';
import { Row } from '../../lib/ui/list/row.js';
import { RowList } from '../../lib/ui/list/row-list.js';
import { SelectionBar } from '../../lib/ui/list/selection-bar.js';
import { useSelection } from '../../lib/ui/list/use-selection.js';
import { Notice } from '../../lib/ui/notice.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { useAttempts } from '../../lib/use-attempts.js';
import { describeReason } from '../archive-reasons.js';
import { TickBox } from '../archived-memory-row.js';
import { ArchivedText } from '../archived-text.js';
import { countMemories, restoreFound } from '../change-archive.js';
import { readEntryText } from '../entry-text.js';
import type { ReviewFindings } from './use-review.js';

const SURELY_GOOD = 5;

type ReviewResultProps = { review: ReviewFindings; dropCandidates: (ids: readonly string[]) => void };

/** What a model would keep, the surest of it ticked. */
export function ReviewResult({ review, dropCandidates }: ReviewResultProps) {
  const { candidates, totalSampled, reviewed, restored, restoreError } = review;
  const { attempt, isRunning } = useAttempts();
  const keys = useMemo(() => candidates.map(({ id }) => id), [candidates]);
  const best = candidates.filter(({ reviewScore }) => reviewScore === SURELY_GOOD).map(({ id }) => id);
  const selection = useSelection(keys, best);

  const restore = () => attempt('Restore failed', () => restoreFound(selection.keys, dropCandidates));

  return (
    <div className="flex flex-col gap-3">
      {restoreError && <Notice tone="bad">What it would keep was not restored: {restoreError}</Notice>}
      {totalSampled > 0 && reviewed === 0 && (
        <Notice tone="warning">
          The model could rate none of them. Choose another one under Background Tasks, or try again.
        </Notice>
      )}
      <p role="status" className="text-ink-soft text-sm">
        {totalSampled === 0
          ? 'The archive holds nothing of this kind.'
          : `${reviewed} of ${countMemories(totalSampled)} reviewed.`}
        {restored > 0 && ` ${countMemories(restored)} restored.`}
        {reviewed > 0 && candidates.length === 0 && ' Nothing else to restore.'}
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
          {candidates.map(({ id, type, timestamp, contentSnippet, reviewScore, oldReason }) => {
            const text = readEntryText({ type, content: contentSnippet });
            return (
              <Row
                key={id}
                lead={
                  <TickBox
                    name={text}
                    isTicked={selection.has(id)}
                    onTick={(upToHere) => selection.toggle(id, upToHere)}
                  />
                }
                title={<ArchivedText id={id} beginning={text} />}
                facts={
                  <>
                    <Badge tone={reviewScore === SURELY_GOOD ? 'good' : 'neutral'}>Score {reviewScore}</Badge>
                    <span>{describeReason(oldReason).label}</span>
                    <RelativeTime time={timestamp} />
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
