import { RefreshCw } from 'lucide-react';
import { useAttempts } from '../server/use-attempts.js';
import { Button } from './button.js';

type RefreshButtonProps = {
  label?: string;
  busyLabel?: string;
  title?: string;
  /** True while the content is loaded for another reason. */
  isLoading?: boolean;
  onClick: () => Promise<unknown>;
};

/** Asks for what is shown anew. Its icon turns meanwhile. */
export function RefreshButton(props: RefreshButtonProps) {
  const { label = 'Refresh', busyLabel = label, title, isLoading, onClick } = props;
  const { attempt, isRunning } = useAttempts();
  const isBusy = isLoading || isRunning();
  return (
    <Button
      look="quiet"
      size="small"
      title={title}
      disabled={isBusy}
      onClick={() => attempt(`${label} failed`, onClick)}
    >
      <RefreshCw aria-hidden className={isBusy ? 'animate-spin' : undefined} />
      {isBusy ? busyLabel : label}
    </Button>
  );
}
