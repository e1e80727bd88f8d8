import { RetryNotice } from '../retry-notice.js';

/** Above items that are still shown, though asking for newer ones has failed. */
export function ReloadNotice({ message, onRetry }: { message: string; onRetry?: () => void }) {
  return (
    <div className="p-2">
      <RetryNotice onRetry={onRetry}>This list may be out of date. {message}</RetryNotice>
    </div>
  );
}
