/*
 * Starts the job that indexes memories by meaning, and tells how its last attempt ended. An
 * ordinary start covers memos and links each to the chosen number of neighbours, while a forced
 * one asks first and then rebuilds the whole index. The outcome is looked up in the job history by
 * useLastConnections, which TopicsCard also uses to learn whether this work is failing.
 */
import { useState } from 'react';
import { explainReason } from '#lib/server/explain-failure.js';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { NumberField } from '#lib/ui/number-field.js';
import { RelativeTime } from '#lib/ui/relative-time.js';
import { confirm } from '#lib/window/confirm.js';
import { JOB_NAMES } from '#shared/jobs/job-names.js';
import type { JobHistoryAnswer, JobHistoryEntry } from '#shared/jobs/jobs.js';
import { HISTORY_PATH } from '../jobs/job-history.js';
import type { Jobs } from '../jobs/use-jobs.js';
import { WorkRow } from './work-row.js';

const FORCE_WARNING =
  'Force full re-embed: this clears the entire search index and re-embeds ALL memories with chunking (so content past the old ~1024-character limit becomes findable). It can take many minutes — up to about an hour on a large archive — and only needs to be run once. Continue?';

/** Makes memories findable by their meaning, and links those that are near each other. */
export function SmartConnectionsCard({ jobs }: { jobs: Jobs }) {
  const [topNeighbors, setTopNeighbors] = useState(5);
  const [isForced, setIsForced] = useState(false);
  const { attempt, isRunning } = useAttempts();

  const start = async () => {
    if (isForced) {
      const isMeant = await confirm({
        title: 'Rebuild the whole search index?',
        message: FORCE_WARNING,
        confirmLabel: 'Rebuild',
        isDestructive: true,
      });
      // Saying no leaves the box ticked and sends nothing, so the next press asks again.
      if (!isMeant) return;
    }
    // A forced run sends 0 neighbours whatever the field says, which is why that field is disabled
    // while the box is ticked. Otherwise the chosen number goes along, 5 unless it was changed.
    const options = isForced
      ? { force: true, continuous: true, topNeighbors: 0 }
      : { types: ['memo'], topNeighbors };
    await attempt('The connections were not updated', async () => {
      await jobs.start('/api/jobs/embed-index', options);
      // Unticked only once the start has gone through, so that the next press is an ordinary run
      // again. If the start throws, the choice is kept for another try.
      setIsForced(false);
    });
  };

  return (
    <WorkRow
      title={JOB_NAMES['embed-index']}
      purpose="Lets you find memories by what they mean, and links those that belong together. All of it happens on this computer."
      last={<LastConnections />}
      runLabel={isForced ? 'Rebuild the index' : undefined}
      isStarting={isRunning()}
      isRunning={jobs.isBusyWith('embed-index')}
      onRun={start}
      options={
        <>
          <NumberField
            label="Links to neighbours"
            hint="How many of the nearest memories each memo is linked to (0–10)."
            range={{ min: 0, max: 10 }}
            value={topNeighbors}
            disabled={isForced}
            onCommit={setTopNeighbors}
          />
          <Checkbox
            label="Force full re-embed"
            hint="Reads every memory again. Needed once, for an archive from an old version."
            isChecked={isForced}
            onChange={setIsForced}
          />
        </>
      }
    />
  );
}

/** How the last attempt to make memories findable by their meaning has ended. */
export function useLastConnections(): JobHistoryEntry | undefined {
  const { data } = useAnswer<JobHistoryAnswer>(HISTORY_PATH);
  // Takes the first match, so it is the latest attempt only as long as the history lists the
  // newest entries first.
  return data?.entries.find(({ type }) => type === 'embed-index');
}

function LastConnections() {
  const last = useLastConnections();
  // A cancelled run proves neither success nor failure, so no line is shown for it. Of the rest,
  // an error decides between the two sentences.
  if (!last || last.status === 'cancelled') return null;
  const time = <RelativeTime time={last.finishedAt} />;
  return (
    <p className="text-ink-soft text-sm">
      {last.error ? (
        <>
          Not yet (tried {time}): {explainReason(last.error)}
        </>
      ) : (
        <>Up to date ({time}).</>
      )}
    </p>
  );
}
