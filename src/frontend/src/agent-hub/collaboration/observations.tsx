import { useState } from 'react';
import { Badge } from '../../lib/ui/badge.js';
import { Button } from '../../lib/ui/button.js';
import { Captioned } from '../../lib/ui/captioned.js';
import { Row } from '../../lib/ui/list/row.js';
import { RowList } from '../../lib/ui/list/row-list.js';
import { RelativeTime } from '../../lib/ui/relative-time.js';
import { formatRelative } from '../format-relative.js';
import type { ShownObservation } from './read-profile.js';

const RECENT_COUNT = 10;

export function Observations({ observations }: { observations: ShownObservation[] }) {
  const [isWhole, setIsWhole] = useState(false);
  const { length } = observations;
  return (
    <Captioned
      title={`Observations (${length})`}
      actions={
        length > RECENT_COUNT && (
          <Button look="quiet" size="small" onClick={() => setIsWhole(!isWhole)}>
            {isWhole ? 'Show recent only' : `Show all ${length}`}
          </Button>
        )
      }
    >
      {length === 0 ? (
        <p className="text-ink-faint">No observations recorded yet.</p>
      ) : (
        <RowList label="Observations">
          {(isWhole ? observations : observations.slice(-RECENT_COUNT)).map(
            ({ timestamp, category, note }, index) => (
              <Row
                // biome-ignore lint/suspicious/noArrayIndexKey: they have no names, and their order never changes
                key={index}
                title={note}
                facts={
                  <>
                    {category && <Badge>{category}</Badge>}
                    <RelativeTime time={timestamp} format={formatRelative} />
                  </>
                }
              />
            ),
          )}
        </RowList>
      )}
    </Captioned>
  );
}
