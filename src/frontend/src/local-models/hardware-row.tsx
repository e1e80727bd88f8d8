/*
 * Puts the hardware and the loaded model into one folding row: the closed line names the GPU and
 * its first device, the opened one lists the figures. It is a pure rendering of `status` and
 * offers no commands.
 */
import { KeyValues } from '#lib/ui/key-values.js';
import { joinFacts } from '#lib/words/join-facts.js';
import type { LocalModelStatus } from '#shared/models/local-models.js';
import { formatModelSize } from './local-model-facts.js';
import { OptionRow } from './option-row.js';

/** What the models run on, and the exact figures of the one that runs. */
export function HardwareRow({ status }: { status: LocalModelStatus }) {
  const { gpu, gpuDevices, vram, memoryMB, modelName, modelSizeMB, gpuLayers, modelIdentity } = status;
  // The entries are built by spreading arrays, so VRAM figures without a total above 0, and model
  // figures while nothing is loaded, add no lines at all. Single values may still be undefined and
  // are passed on to `KeyValues` that way. A loaded model of 5680 MB with 33 layers reads "(5.5 GB
  // in memory, 33 GPU layers)" after its name; without a size the name stands alone.
  return (
    <OptionRow
      title="Hardware"
      description={
        gpu ? joinFacts(gpu.toUpperCase(), gpuDevices?.[0]) : 'CPU Only: small models are quickest here'
      }
    >
      <KeyValues
        entries={[
          { label: 'GPU', value: gpu ? gpu.toUpperCase() : 'CPU Only' },
          { label: 'Device', value: gpuDevices?.[0] },
          { label: 'Memory', value: memoryMB && formatModelSize(memoryMB) },
          ...(vram && vram.totalMB > 0
            ? [
                { label: 'VRAM Total', value: formatModelSize(vram.totalMB) },
                { label: 'VRAM Used', value: formatModelSize(vram.usedMB) },
                { label: 'VRAM Free', value: formatModelSize(vram.freeMB) },
              ]
            : []),
          ...(status.loaded
            ? [
                {
                  label: 'Active',
                  value: `${modelName}${modelSizeMB ? ` (${formatModelSize(modelSizeMB)} in memory, ${gpuLayers} GPU layers)` : ''}`,
                },
                {
                  label: 'File identifies as',
                  value:
                    modelIdentity?.declaredName &&
                    joinFacts(`"${modelIdentity.declaredName}"`, modelIdentity.architecture),
                },
              ]
            : []),
        ]}
      />
    </OptionRow>
  );
}
