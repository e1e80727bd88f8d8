import { useEffect, useState } from 'react';
import { readStored, STORAGE_KEYS, store } from '#lib/window/storage.js';
import type { LocalModelStatus } from '#shared/models/local-models.js';
import { recordOf, textOf } from '#shared/values/unknown-values.js';

/** What decides which models a computer can run. */
export type Hardware = Pick<LocalModelStatus, 'gpu' | 'memoryMB'> & { vram: { totalMB: number } | null };

/** The engine needs a second to start before it can tell. Until then, the computer counts as what it was the last time. */
export function useHardware(status: LocalModelStatus | null): Hardware | null {
  const [last] = useState(readHardware);
  useEffect(() => {
    if (!status) return;
    const { gpu, memoryMB, vram } = status;
    const hardware: Hardware = { gpu, memoryMB, vram: vram && { totalMB: vram.totalMB } };
    const text = JSON.stringify(hardware);
    if (text !== readStored(STORAGE_KEYS.localHardware)) store(STORAGE_KEYS.localHardware, text);
  }, [status]);
  return status ?? last;
}

function readHardware(): Hardware | null {
  try {
    const text = readStored(STORAGE_KEYS.localHardware);
    if (text === null) return null;
    const { gpu, memoryMB, vram } = recordOf(JSON.parse(text));
    return {
      gpu: textOf(gpu) || false,
      memoryMB: Number(memoryMB) || undefined,
      vram: vram ? { totalMB: Number(recordOf(vram).totalMB) || 0 } : null,
    };
  } catch {
    return null;
  }
}
