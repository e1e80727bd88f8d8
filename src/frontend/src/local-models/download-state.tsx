import { LoaderCircle } from 'lucide-react';
import { ProgressBar } from '../lib/ui/progress-bar.js';
import type { DownloadProgress } from './use-download.js';

export function DownloadState({ progress: { percent, phase } }: { progress: DownloadProgress }) {
  return (
    <div className="flex w-full flex-col gap-1.5">
      <p className="flex items-center gap-2 text-ink-soft text-sm tabular-nums">
        <LoaderCircle aria-hidden className="size-4 animate-spin" />
        {phase === 'mmproj' && 'vision projector '}
        {percent}%
      </p>
      <ProgressBar label="Download" percent={percent} />
    </div>
  );
}
