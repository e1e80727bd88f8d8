import { Terminal } from 'lucide-react';
import { Disclosure } from '../../lib/ui/disclosure.js';
import { LogLines } from '../../lib/ui/log-lines.js';
import type { JobLine } from './job-lines.js';
import { toLogLine } from './to-log-line.js';

/** All that was started here has told, one job after the other. Closed, it shows its last line. */
export function JobConsole({ lines }: { lines: readonly JobLine[] }) {
  const last = lines.at(-1);
  if (!last) return null;
  return (
    <Disclosure
      title="Console"
      icon={<Terminal />}
      description={<span className="line-clamp-1 break-all font-mono text-xs">{last.message}</span>}
    >
      <LogLines label="Console" lines={lines.map(toLogLine)} />
    </Disclosure>
  );
}
