/*
 * Draws a running download as a spinner, a percentage and a bar, beside a button that stops it. It
 * holds no state of its own and reads all of it from `download`.
 */
import { LoaderCircle, X } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';
import { ProgressBar } from '#lib/ui/progress-bar.js';
import type { useDownload } from './use-download.js';

/** How far a running download is. */
export function DownloadState({ download }: { download: ReturnType<typeof useDownload> }) {
  // Without progress, `percent` falls back to 0 and `phase` stays undefined. A percent of 42 reads
  // "42%"; from 100 on the text changes to "Checking the file…".
  const { percent = 0, phase } = download.progress ?? {};
  return (
    <div className="flex w-full items-center gap-2">
      <div className="flex flex-1 flex-col gap-1.5">
        <p className="flex items-center gap-2 text-ink-soft text-sm tabular-nums">
          <LoaderCircle aria-hidden className="size-4 animate-spin" />
          {phase === 'mmproj' && 'vision projector '}
          {percent < 100 ? `${percent}%` : 'Checking the file…'}
        </p>
        <ProgressBar label="Download" percent={percent} />
      </div>
      <IconButton
        label="Stop the download"
        disabled={download.isStopping}
        onClick={() => void download.stop()}
      >
        <X />
      </IconButton>
    </div>
  );
}
