/*
 * Shows a spinner and "Running…" while there is no result.
 */
import { InlineSpinner } from '../../kit/inline-spinner.js';

export function ToolResultRunning() {
  return (
    <p className="flex items-center gap-2 text-ink-soft">
      <InlineSpinner /> Running…
    </p>
  );
}
