import { ProgressBar } from '#lib/ui/progress-bar.js';
import { ownValue } from '#shared/values/unknown-values.js';
import { InlineSpinner } from '../../kit/inline-spinner.js';
import type { RoundtableResponseData } from './roundtable-data.js';

const STAGES: Record<string, string> = {
  gathering: 'Gathering perspectives...',
  analyzing: 'Analyzing responses...',
  synthesizing: 'Synthesizing insights...',
  finalizing: 'Finalizing response...',
};

/** How far a roundtable has come, or how it ended. */
export function RunProgress({ data }: { data: RoundtableResponseData }) {
  const { synthesisProcess, error, canceled } = data;
  if (canceled)
    return <p className="shrink-0 border-line border-b px-3 py-2 text-ink-soft text-sm">Canceled</p>;
  if (error) {
    return (
      <p
        role="alert"
        className="nodrag shrink-0 cursor-text select-text break-words bg-bad/15 px-3 py-2 text-bad text-sm"
      >
        {error}
      </p>
    );
  }
  if (!synthesisProcess) return null;
  const percent = Math.round(synthesisProcess.progress ?? 100);
  const stage = ownValue(STAGES, synthesisProcess.stage ?? '');
  return (
    <div
      role="status"
      className="flex shrink-0 flex-col gap-1.5 border-line border-b px-3 py-2 text-ink-soft text-sm"
    >
      <div className="flex items-center gap-2">
        {stage && <InlineSpinner />}
        <span className="flex-1">{stage ?? 'Synthesis complete'}</span>
        <span className="text-xs tabular-nums">{percent}%</span>
      </div>
      <ProgressBar label="Progress of the roundtable" percent={percent} />
    </div>
  );
}
