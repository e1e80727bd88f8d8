/*
 * Shows what the computer offers for running models and, once one is loaded, that model with a
 * button to unload it. All figures come from one `status` object, so the card changes when its
 * caller passes a new one. Unloading goes through `commands`, which also tells whether it is still
 * under way.
 */
import { LoaderCircle } from 'lucide-react';
import type { LocalModelStatus } from '../../../shared/models/local-models.js';
import { Button } from '../lib/ui/button.js';
import { Card } from '../lib/ui/card.js';
import { Stat } from '../lib/ui/stat.js';
import { ContextWindow } from './context-window.js';
import { formatModelSize } from './local-model-facts.js';
import { UNLOADING, type useModelCommands } from './use-model-commands.js';

type HardwareCardProps = {
  status: LocalModelStatus;
  /**
   * Narrowed to the two members used here, so a caller need not have the whole set of commands.
   */
  commands: Pick<ReturnType<typeof useModelCommands>, 'isRunning' | 'unload'>;
};

export function HardwareCard({ status, commands }: HardwareCardProps) {
  // `gpu` is falsy where there is none and then reads "CPU Only"; "cuda" reads "CUDA". Of several
  // devices the first is named.
  const { gpu, gpuDevices, vram, modelName, modelSizeMB, gpuLayers, modelIdentity } = status;
  const isUnloading = commands.isRunning(UNLOADING);
  // The sizes are compared with `> 0` rather than tested for truth alone, since React would print
  // a bare 0. A VRAM total of 0 therefore leaves out its three figures, and a model size of 0 the
  // whole bracket. The name from inside the file appears only if the file declares one, and its
  // architecture only beside that name.
  return (
    <Card title="Hardware">
      <div className="grid grid-cols-2 gap-4 @3xl:grid-cols-4">
        <Stat label="GPU" value={gpu ? gpu.toUpperCase() : 'CPU Only'} detail={gpuDevices?.[0]} />
        {vram && vram.totalMB > 0 && (
          <>
            <Stat label="VRAM Total" value={formatModelSize(vram.totalMB)} />
            <Stat label="VRAM Used" value={formatModelSize(vram.usedMB)} />
            <Stat label="VRAM Free" value={formatModelSize(vram.freeMB)} />
          </>
        )}
      </div>
      {status.loaded && (
        <div className="mt-5 flex items-start justify-between gap-6 border-line border-t pt-4 text-sm">
          <div className="flex min-w-0 flex-col gap-1.5">
            <p className="flex items-center gap-2">
              <span aria-hidden className="size-2 shrink-0 animate-pulse rounded-full bg-good" />
              <span className="break-all">
                Active: <strong>{modelName}</strong>
              </span>
              {modelSizeMB !== undefined && modelSizeMB > 0 && (
                <span className="whitespace-nowrap text-ink-faint">
                  ({formatModelSize(modelSizeMB)} in memory, {gpuLayers} GPU layers)
                </span>
              )}
            </p>
            <ContextWindow status={status} />
            {modelIdentity?.declaredName && (
              <p className="text-ink-faint">
                File identifies as "{modelIdentity.declaredName}"
                {modelIdentity.architecture && ` · ${modelIdentity.architecture}`}
              </p>
            )}
          </div>
          <Button onClick={commands.unload} disabled={isUnloading}>
            {isUnloading && <LoaderCircle className="animate-spin" />}
            Unload
          </Button>
        </div>
      )}
    </Card>
  );
}
