import type { ReactNode } from 'react';
import { Button } from '#lib/ui/button.js';
import { Tooltip } from '#lib/ui/tooltip.js';

type PaletteButtonProps = {
  tooltip: string;
  /** The colour of what the button adds. */
  hue?: string;
  onClick: () => void;
  children: ReactNode;
};

export function PaletteButton({ tooltip, hue, onClick, children }: PaletteButtonProps) {
  return (
    <Tooltip text={tooltip}>
      <Button look="quiet" size="small" className="gap-1! px-1!" onClick={onClick}>
        {hue && <span className="size-2 rounded-full" style={{ backgroundColor: hue }} />}
        {children}
      </Button>
    </Tooltip>
  );
}
