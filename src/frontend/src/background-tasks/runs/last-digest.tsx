/*
 * Renders a short line on the last digest: how many memos it made, from how many memories, by
 * which model and when. The summary comes from the answer at LAST_DIGEST_PATH, the same path that
 * NewMemos asks, so the sentence and the list it unfolds speak of one run. Without a summary
 * nothing appears, and a run that made no memos gets a plain sentence with no button to unfold.
 */
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { openView } from '#lib/window/navigation.js';
import { nameModel } from '#lib/words/model-names.js';
import { useNights } from '#lib/work/use-dream-nights.js';
import type { LastConsolidation } from '#shared/memory/consolidation.js';
import { textOf } from '#shared/values/unknown-values.js';
import { numberOf, pluralOf } from './counts.js';
import { LAST_DIGEST_PATH, NewMemos } from './new-memos.js';

export function LastDigest() {
  const summary = useAnswer<LastConsolidation>(LAST_DIGEST_PATH).data?.summary;
  const isNightly = useNights();
  const [areMemosShown, setAreMemosShown] = useState(false);
  // Has to stay below the three hooks, since React needs the same hooks called in the same order
  // on each render, with or without a summary.
  if (!summary) return null;
  const time = <RelativeTime time={textOf(summary.timestamp)} />;
  if (numberOf(summary.memosCreated) === 0)
    return <p className="text-ink-soft text-sm">There was nothing to sum up, {time}.</p>;
  return (
    <>
      <p className="text-ink-soft text-sm">
        <button
          type="button"
          aria-expanded={areMemosShown}
          className="text-ink underline decoration-line-strong underline-offset-4 hover:decoration-ink"
          onClick={() => setAreMemosShown(!areMemosShown)}
        >
          {pluralOf(summary.memosCreated, 'new memo')}
        </button>{' '}
        from {pluralOf(summary.itemsCovered, 'memory', 'memories')}
        {textOf(summary.model) && `, written by ${nameModel(textOf(summary.model))}`}, {time}.
        {numberOf(summary.groupsLeft) > 0 &&
          (isNightly ? ' The next nights go on with the rest.' : ' Run it again to go on with the rest.')}
      </p>
      {areMemosShown && (
        <div>
          <NewMemos />
          <Button size="small" className="mt-2" onClick={() => openView('memos')}>
            All memos
          </Button>
        </div>
      )}
    </>
  );
}
