import { Notice } from '../ui/notice.js';
import { RefreshButton } from '../ui/refresh-button.js';
import { ErrorState } from '../ui/states.js';

type DigestFailureProps = {
  /** What could not be loaded, as in "Your news". */
  what: string;
  reason: string;
  /** Whether an earlier answer is still in sight, which the failure must not replace. */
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
