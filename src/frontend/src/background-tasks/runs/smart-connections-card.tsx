import { useState } from 'react';
import { confirm } from '../../lib/confirm.js';
import { Button } from '../../lib/ui/button.js';
import { Card } from '../../lib/ui/card.js';
import { Checkbox } from '../../lib/ui/checkbox.js';
import { Folded } from '../../lib/ui/folded.js';
import { NumberField } from '../../lib/ui/number-field.js';
import { useAttempts } from '../../lib/use-attempts.js';
import type { Jobs } from '../jobs/use-jobs.js';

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
      if (!isMeant) return;
    }
    const options = isForced
      ? { force: true, continuous: true, topNeighbors: 0 }
      : { types: ['memo'], topNeighbors };
    await attempt('The connections were not updated', async () => {
      await jobs.start('/api/jobs/embed-index', options);
      setIsForced(false);
    });
  };

  return (
    <Card
      title="Smart Connections"
      description="Makes memos findable by their meaning and links those that belong together. All of it happens on this computer."
    >
      <div className="flex flex-col gap-4">
        <Button className="self-start" isBusy={isRunning()} onClick={start}>
          {isForced ? 'Rebuild the index' : 'Update connections'}
        </Button>
        <Folded label="Advanced" name="Advanced options of Smart Connections">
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
            hint="Starts the search index anew. Needed once, for an archive from an old version."
            isChecked={isForced}
            onChange={setIsForced}
          />
        </Folded>
      </div>
    </Card>
  );
}
