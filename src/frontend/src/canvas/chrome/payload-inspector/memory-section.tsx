import type { MemoryInspection } from '#shared/chat/payload-inspection.js';
import { PieceRow } from './piece-row.js';

export function MemorySection({ memory }: { memory: MemoryInspection }) {
  const { skipped, reason, canvasHasKeystones, pieces = [] } = memory;
  if (skipped) return `Injection skipped: ${reason || 'no pieces'}`;
  return (
    <>
      {canvasHasKeystones && (
        <p className="mb-1 text-ink-faint text-xs">
          Canvas spotlight deference active (keystones from canvas, not backend)
        </p>
      )}
      <ul>
        {pieces.map((piece, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: pieces are known by their place only
          <PieceRow key={index} piece={piece} />
        ))}
      </ul>
    </>
  );
}
