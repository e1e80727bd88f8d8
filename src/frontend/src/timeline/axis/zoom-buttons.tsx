import { Minus, Plus } from 'lucide-react';
import { IconButton } from '#lib/ui/button.js';

type ZoomButtonsProps = { isWidest: boolean; onZoom: (isCloser: boolean) => void };

/** Where no words may stand, in a drawing of this size. */
export function zoomButtonsBox(width: number, height: number) {
  return { left: width - 84, right: width, top: height - 50, bottom: height };
}

/** What the wheel does, for those who have none or do not know of it. */
export function ZoomButtons({ isWidest, onZoom }: ZoomButtonsProps) {
  return (
    <div className="absolute right-3 bottom-3 flex items-center rounded-md border border-line bg-panel">
      <IconButton label="Further away" size="small" disabled={isWidest} onClick={() => onZoom(false)}>
        <Minus />
      </IconButton>
      <IconButton label="Closer" size="small" onClick={() => onZoom(true)}>
        <Plus />
      </IconButton>
    </div>
  );
}
