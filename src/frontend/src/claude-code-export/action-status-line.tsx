import { Check, LoaderCircle, TriangleAlert } from 'lucide-react';
import type { ActionStatus } from './use-action-status.js';

const ICONS = {
  loading: <LoaderCircle aria-hidden className="animate-spin" />,
  success: <Check aria-hidden className="text-good" />,
  error: <TriangleAlert aria-hidden className="text-bad" />,
};

export function ActionStatusLine({ status: { kind, message } }: { status: ActionStatus }) {
  return (
    <p
      role={kind === 'error' ? 'alert' : 'status'}
      className="flex min-w-0 items-start gap-2 text-ink-soft text-sm [&_svg]:mt-0.5 [&_svg]:size-4 [&_svg]:shrink-0"
    >
      {kind !== 'idle' && ICONS[kind]}
      <span className="min-w-0 break-words">{message}</span>
    </p>
  );
}
