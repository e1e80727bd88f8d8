import { CircleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { useLasting } from '../work/use-lasting.js';
import { Button } from './button.js';
import { classNames } from './class-names.js';

/** What a screen or panel shows while it has no content: nothing there yet, still loading, or failed. */

export function EmptyState({
  icon,
  title,
  hint,
  action,
  isScreen,
}: {
  icon?: ReactNode;
  title: string;
  hint?: ReactNode;
  action?: ReactNode;
  /** The state fills the whole screen, so its title is the heading. */
  isScreen?: boolean;
}) {
  const Title = isScreen ? 'h1' : 'p';
  return (
    <div className="flex flex-col items-center justify-center gap-2 px-6 py-12 text-center">
      {icon && <div className="mb-1 text-ink-faint [&_svg]:size-8">{icon}</div>}
      <Title className="font-medium">{title}</Title>
      {hint && <p className="max-w-md text-balance whitespace-pre-line text-ink-faint text-sm">{hint}</p>}
      {action && <div className="mt-3">{action}</div>}
    </div>
  );
}

const LONG_WAIT_MS = 10_000;

export function LoadingState({ label = 'Loading…' }: { label?: string }) {
  const isLong = useLasting(true, LONG_WAIT_MS);
  return (
    <div role="status" className="flex items-center justify-center gap-3 px-6 py-12 text-ink-faint text-sm">
      <span className="size-4 animate-spin rounded-full border-2 border-line-strong border-t-sun" />
      {label} {isLong && 'This is taking a while.'}
    </div>
  );
}

export function ErrorState({
  title,
  message,
  onRetry,
}: {
  /** What did not work, where the message only tells why: it may be the system's own words. */
  title?: string;
  message: string;
  onRetry?: () => void;
}) {
  return (
    <div role="alert" className="flex flex-col items-center justify-center gap-2 px-6 py-12 text-center">
      <CircleAlert className="size-6 text-bad" />
      {title && <p className="font-medium">{title}</p>}
      <p className={classNames('max-w-md break-words', title ? 'text-ink-faint text-sm' : 'text-ink-soft')}>
        {message}
      </p>
      {onRetry && (
        <Button className="mt-2" onClick={onRetry}>
          Try again
        </Button>
      )}
    </div>
  );
}
