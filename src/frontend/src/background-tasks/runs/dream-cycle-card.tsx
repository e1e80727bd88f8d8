import { useState } from 'react';
import type { DreamStats } from '../../../../shared/dream-cycle.js';
import { openView } from '../../lib/navigation.js';
import { Button } from '../../lib/ui/button.js';
import { Card } from '../../lib/ui/card.js';
import { Checkbox } from '../../lib/ui/checkbox.js';
import { Folded } from '../../lib/ui/folded.js';
import { NumberField } from '../../lib/ui/number-field.js';
import { Stat } from '../../lib/ui/stat.js';
import { useAnswer } from '../../lib/use-answer.js';
import { useAttempts } from '../../lib/use-attempts.js';
import type { Jobs } from '../jobs/use-jobs.js';
import { LastDream } from './last-dream.js';

/** After a large import, one run by hand may cost some dollars. Those at night read no more than this. */
const READ_IN_A_NIGHT = 500;

/** Goes through all memories and sets aside what is worth nothing. */
export function DreamCycleCard({ jobs }: { jobs: Jobs }) {
  const { data: stats } = useAnswer<DreamStats>('/api/jobs/dream/stats');
  const [llmScoring, setLlmScoring] = useState(true);
  const [scoreThreshold, setScoreThreshold] = useState(1);
  const [batchSize, setBatchSize] = useState(20);
  const { attempt, isRunning } = useAttempts<'run' | 'dry'>();
  const toRead = llmScoring && stats ? stats.unreviewed - stats.heuristicCandidates : 0;

  const start = (dryRun: boolean) => {
    const options = { llmScoring, scoreThreshold, batchSize, dryRun };
    return attempt(
      'The Dream Cycle was not started',
      () => jobs.start('/api/jobs/start', { type: 'dream-cycle', options }),
      dryRun ? 'dry' : 'run',
    );
  };

  return (
    <Card
      title="Dream Cycle"
      description="Goes through your memories, sets aside what is worth nothing, and lets Lumora reflect on the rest. What is set aside can be restored."
    >
      <div className="flex flex-col gap-4">
        {stats && (
          <div className="flex flex-wrap gap-3 *:flex-1 *:basis-28">
            <Stat label="Memories" value={stats.total.toLocaleString()} />
            <Stat label="Reviewed" value={stats.reviewed.toLocaleString()} />
            <Stat label="Not yet reviewed" value={stats.unreviewed.toLocaleString()} />
            <Stat label="Empty or broken" value={stats.heuristicCandidates.toLocaleString()} />
            <Stat
              label="Archived"
              value={stats.archived.toLocaleString()}
              onClick={() => openView('archivedMemories')}
            />
          </div>
        )}
        <LastDream />
        <div className="flex flex-wrap gap-2">
          <Button isBusy={isRunning('run')} onClick={() => start(false)}>
            Run Dream Cycle
          </Button>
          <Button
            look="quiet"
            isBusy={isRunning('dry')}
            title="Changes no memory; models are asked all the same"
            onClick={() => start(true)}
          >
            Dry run
          </Button>
        </div>
        {toRead > READ_IN_A_NIGHT && (
          <p className="text-ink-soft text-sm">
            A model will read {toRead.toLocaleString()} memories, in{' '}
            {Math.ceil(toRead / batchSize).toLocaleString()} requests. At night, the Dream Cycle reads{' '}
            {READ_IN_A_NIGHT} at a time.
          </p>
        )}
        <Folded label="Advanced" name="Advanced options of Dream Cycle">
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
        </Folded>
      </div>
    </Card>
  );
}
