import { Square } from 'lucide-react';
import type { Errand } from '../work/use-errand.js';
import { Button } from './button.js';

type StopButtonProps = {
  errand: Errand;
  /** For screen readers, where several run beside each other. */
  label?: string;
  size?: 'small' | 'normal';
  className?: string;
};

/** Shows only while the errand runs, and ends it in all windows. */
export function StopButton({ errand, label, size = 'small', className }: StopButtonProps) {
  if (!errand.isRunning) return null;
  return (
    <Button
      size={size}
      aria-label={label}
      disabled={errand.isStopping}
      className={className}
      onClick={() => void errand.stop()}
    >
      <Square className="size-3! fill-current" /> {errand.isStopping ? 'Stopping…' : 'Stop'}
    </Button>
  );
}
