import { RefreshCw } from 'lucide-react';
import { Button } from './button.js';

type RefreshButtonProps = { label?: string; title?: string; isLoading: boolean; onClick: () => void };

/** Asks for what is shown anew. Its icon turns meanwhile. */
export function RefreshButton({ label = 'Refresh', title, isLoading, onClick }: RefreshButtonProps) {
  return (
    <Button look="quiet" size="small" title={title} disabled={isLoading} onClick={onClick}>
      <RefreshCw aria-hidden className={isLoading ? 'animate-spin' : undefined} />
      {label}
    </Button>
  );
}
