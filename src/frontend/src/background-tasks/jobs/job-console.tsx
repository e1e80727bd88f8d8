import { LogLines } from '#lib/ui/log-lines.js';
import type { JobLine } from './job-lines.js';
import { toLogLine } from './to-log-line.js';

/** All that was started here has told, one job after the other. For those who look for the cause of something. */
export function JobConsole({ lines }: { lines: readonly JobLine[] }) {
  if (lines.length === 0) return null;
  return (
    <details className="text-sm">
      <summary className="cursor-pointer text-ink-faint">Console</summary>
      <div className="mt-2">
        <LogLines label="Console" lines={lines.map(toLogLine)} />
      </div>
    </details>
  );
}
