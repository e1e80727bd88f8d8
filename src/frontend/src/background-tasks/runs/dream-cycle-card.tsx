import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { Button } from '#lib/ui/button.js';
import { Checkbox } from '#lib/ui/checkbox.js';
import { NumberField } from '#lib/ui/number-field.js';
import { JOB_NAMES } from '#shared/jobs/job-names.js';
import type { ArchivedMemories } from '#shared/memory/archived-memories.js';
import type { DreamStats } from '#shared/memory/dream-cycle.js';
import { ARCHIVE_PATH } from '../../archived-memories/change-archive.js';
import { agreeToRequests } from '../agree-to-requests.js';
import type { Jobs } from '../jobs/use-jobs.js';
import { LastDream } from './last-dream.js';
import { WorkRow } from './work-row.js';

/** After a large import, one run by hand may cost some dollars. Those at night read no more than this. */
const READ_IN_A_NIGHT = 500;

/** Goes through all memories and sets aside what is worth nothing. */
export function DreamCycleCard({ jobs }: { jobs: Jobs }) {
  const { data: stats, isLoading } = useAnswer<DreamStats>('/api/jobs/dream/stats');
  const [llmScoring, setLlmScoring] = useState(true);
  const [scoreThreshold, setScoreThreshold] = useState(1);
  const [batchSize, setBatchSize] = useState(20);
  const { attempt, isRunning } = useAttempts<'run' | 'dry'>();
  const toRead = llmScoring && stats ? stats.unreviewed - stats.heuristicCandidates : 0;
  const requestCount = Math.ceil(toRead / batchSize);

  const start = (dryRun: boolean) => {
    const options = { llmScoring, scoreThreshold, batchSize, dryRun };
    return attempt(
      'The Dream Cycle was not started',
      async () => {
        if (await agreeToRequests(requestCount)) {
          await jobs.start('/api/jobs/start', { type: 'dream-cycle', options });
        }
      },
      dryRun ? 'dry' : 'run',
    );
  };

  return (
    <WorkRow
      title={JOB_NAMES['dream-cycle']}
      purpose="Sets aside what is worth nothing, and lets Lumora reflect on the rest. You can bring back whatever it has set aside."
      last={<LastDream />}
      isStarting={isRunning('run')}
      isRunning={jobs.isBusyWith('dream-cycle')}
      onRun={() => start(false)}
      options={
        <>
          <Checkbox
            label="Let a model score memories"
            hint="Without it, only empty, broken and repeated memories are found."
            isChecked={llmScoring}
            onChange={setLlmScoring}
          />
          <div className="grid grid-cols-2 gap-3">
            <NumberField
              label="Archive up to score"
              hint="Scores go from 1, worthless, to 5."
              range={{ min: 1, max: 5 }}
              value={scoreThreshold}
              disabled={!llmScoring}
              onCommit={setScoreThreshold}
            />
            <NumberField
              label="Memories per request"
              range={{ min: 1, max: 100 }}
              value={batchSize}
              disabled={!llmScoring}
              onCommit={setBatchSize}
            />
          </div>
          <Button
            size="small"
            className="self-start"
            isBusy={isRunning('dry')}
            title="Changes no memory; models are asked all the same"
            onClick={() => start(true)}
          >
            Dry run
          </Button>
        </>
      }
    >
      {/* Keeps their place: what lies below can be clicked already. */}
      {isLoading && <p className="text-ink-faint text-sm">Counting your memories…</p>}
      {stats !== null && stats.total > 0 && <DreamFigures stats={stats} />}
      {toRead > READ_IN_A_NIGHT && (
        <p className="text-ink-faint text-sm">
          A night reads {READ_IN_A_NIGHT} of those that are left. All of them now takes{' '}
          {requestCount.toLocaleString()} requests to a model.
        </p>
      )}
    </WorkRow>
  );
}

function DreamFigures({ stats }: { stats: DreamStats }) {
  // As that screen counts: links between memories, and what the user has deleted, lie there too.
  const { data: archive } = useAnswer<ArchivedMemories>(`${ARCHIVE_PATH}?limit=1`);
  const figures = [
    // A question counts with its answer, and events, posts and Lumora's notes are never looked at, so other screens count
    // more. Those in the archive are told apart: the next two make up this one.
    ['exchanges and texts', stats.total - stats.archived],
    ['reviewed', stats.reviewed],
    ['not yet reviewed', stats.unreviewed],
    ['of these empty or broken', stats.heuristicCandidates],
    ['in the archive', archive?.total ?? stats.archived],
  ] as const;
  return (
    <dl className="flex flex-wrap gap-x-5 gap-y-1 text-ink-faint text-sm">
      {figures.map(([label, value]) => (
        <div key={label} className="flex flex-row-reverse gap-1.5">
          <dt>{label}</dt>
          <dd className="text-ink-soft tabular-nums">{value.toLocaleString()}</dd>
        </div>
      ))}
    </dl>
  );
}
