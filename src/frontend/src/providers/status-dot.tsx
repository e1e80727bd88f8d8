import { classNames } from '#lib/ui/class-names.js';
import type { ServiceStatus } from '#shared/models/provider-health.js';

type StatusDotProps = Pick<ServiceStatus, 'hasKey' | 'isKeyUnreadable'> & { isTested?: boolean };

export function StatusDot({ hasKey, isKeyUnreadable, isTested = false }: StatusDotProps) {
  const label = isKeyUnreadable ? 'Key cannot be read' : hasKey ? 'Key configured' : 'No key';
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={classNames(
        'size-2.5 shrink-0 rounded-full',
        !hasKey && (isKeyUnreadable ? 'bg-sun' : 'bg-line-strong'),
        hasKey && (isTested ? 'bg-good' : 'bg-info'),
      )}
    />
  );
}
