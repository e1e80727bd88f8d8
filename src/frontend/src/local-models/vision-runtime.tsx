/*
 * Shows how far the vision runtime is on this machine, and lets the user download it or stop the
 * download. `useDownload` supplies the progress, the parent the status. `content` picks one of
 * five views, and the order of its checks decides which one wins.
 */
import { Check, X } from 'lucide-react';
import { Button, IconButton } from '#lib/ui/button.js';
import { Card } from '#lib/ui/card.js';
import { ProgressBar } from '#lib/ui/progress-bar.js';
import { showToast } from '#lib/window/toast.js';
import type { VisionRuntimeStatus } from '#shared/models/local-models.js';
import { useDownload } from './use-download.js';

export function VisionRuntime({ status }: { status: VisionRuntimeStatus | null }) {
  const { progress, isStopping, start, stop } = useDownload({
    name: 'vision-runtime',
    path: '/api/local-models/vision-runtime/download',
    failure: 'Vision runtime download failed',
    onDone: () => showToast('Vision runtime installed', 4000, 'success'),
  });
  // Decimal megabytes: 52,400,000 bytes become 52 and read " (~52 MB)". An unknown status, or
  // fewer than 500,000 bytes, gives 0, and then the description leaves the size out.
  const megabytes = Math.round((status?.downloadBytes ?? 0) / 1e6);
  const size = megabytes ? ` (~${megabytes}\u00a0MB)` : '';

  return (
    <Card
      title="On-Device Vision Runtime"
      description={`Lets local vision models actually see an image rather than just read the text in it. Runs a separate llama.cpp build${size} on your machine, downloaded on demand and checked against a pinned checksum before it is installed. Without it, images fall back to on-device OCR, which reads text but cannot interpret charts, diagrams, photos, or layout.`}
    >
      {content()}
    </Card>
  );

  function content() {
    // Comes before the checks of `status`, so a running download stays visible and can be stopped
    // even while the status is not known.
    if (progress) {
      const text =
        progress.phase === 'extract' ? 'Verifying and extracting…' : `Downloading… ${progress.percent}%`;
      return (
        <div className="flex items-center gap-2 text-ink-soft text-sm">
          <div className="flex flex-1 flex-col gap-2">
            {text}
            <ProgressBar label="Vision runtime" percent={progress.percent} />
          </div>
          <IconButton label="Stop the download" disabled={isStopping} onClick={() => void stop()}>
            <X />
          </IconButton>
        </div>
      );
    }
    if (!status) return null;
    // Asked before `installed`, so no download is offered where execution is disabled, and an
    // installed runtime is not announced as in use.
    if (!status.executionEnabled) {
      return <p className="text-ink-faint text-sm">Execution disabled in this build</p>;
    }
    // The wrapping function keeps the click event from being passed to `start` as its body.
    if (!status.installed) return <Button onClick={() => start()}>Download vision runtime</Button>;
    return (
      <p className="flex items-center gap-2 text-good text-sm">
        <Check aria-hidden className="size-4" /> Installed — vision models will use it
      </p>
    );
  }
}
