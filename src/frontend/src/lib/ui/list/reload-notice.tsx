import { Button } from '../button.js';
import { Notice } from '../notice.js';

/** Above items that are still shown, though asking for newer ones has failed. */
export function ReloadNotice({ message, onRetry }: { message: string; onRetry?: () => void }) {
  return (
    <div className="p-2">
      <Notice
        tone="bad"
        action={
          onRetry && (
            <Button size="small" onClick={onRetry}>
              Try again
            </Button>
          )
        }
      >
        This list may be out of date. {message}
      </Notice>
    </div>
  );
}
