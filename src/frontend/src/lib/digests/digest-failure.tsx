import { Notice } from '../ui/notice.js';
import { RefreshButton } from '../ui/refresh-button.js';
import { ErrorState } from '../ui/states.js';

type DigestFailureProps = {
  /** As in "Your news". */
  what: string;
  reason: string;
  /** What was loaded before is still in sight. */
  isShown: boolean;
  onRetry: () => Promise<unknown>;
};

export function DigestFailure({ what, reason, isShown, onRetry }: DigestFailureProps) {
  if (!isShown) {
    return (
      <ErrorState title={`${what} could not be loaded`} message={reason} onRetry={() => void onRetry()} />
    );
  }
  return (
    <Notice tone="bad" action={<RefreshButton label="Try again" onClick={onRetry} />}>
      {what} may be out of date. {reason}
    </Notice>
  );
}
