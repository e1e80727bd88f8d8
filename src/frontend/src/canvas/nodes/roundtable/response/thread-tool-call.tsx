import { Badge } from '#lib/ui/badge.js';
import { copyText } from '#lib/window/copy-text.js';
import type { ThreadEntry } from '#shared/graph/roundtable-run.js';
import { toText } from '../../../graph/to-text.js';
import { Fold } from '../../kit/fold.js';
import { NodeButton } from '../../kit/node-button.js';
import { PlainValue } from '../../kit/plain-value.js';

/** A tool that a model called at the roundtable. */
export function ThreadToolCall({ call }: { call: ThreadEntry }) {
  const { name, toolName, args = {}, result, status = 'success' } = call;
  const values = [
    { label: 'args', value: args },
    { label: 'result', value: result },
  ];
  return (
    <div className="text-ink-soft text-xs">
      <Fold
        title={(isOpen) => (
          <span className="flex items-center gap-2">
            <span className="flex-1">Tool: {name || toolName || 'tool'}</span>
            <Badge tone={toneOf(status)}>{status.toLowerCase()}</Badge>
            {isOpen ? 'Hide details' : 'Show details'}
          </span>
        )}
      >
        {values.map(({ label, value }) => (
          <div key={label} className="mb-1.5 flex items-start gap-2">
            <div className="min-w-0 flex-1">
              <Fold title={(isOpen) => `${isOpen ? 'Hide' : 'Show'} ${label}`}>
                <PlainValue value={value} />
              </Fold>
            </div>
            <NodeButton look="quiet" onClick={() => void copyText(toText(value))}>
              Copy {label}
            </NodeButton>
          </div>
        ))}
      </Fold>
    </div>
  );
}

function toneOf(status: string) {
  if (status === 'success') return 'good';
  return status === 'pending' ? 'sun' : 'bad';
}
