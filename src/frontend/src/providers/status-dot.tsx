import { classNames } from '../lib/class-names.js';

export function StatusDot({ hasKey, isTested = false }: { hasKey: boolean; isTested?: boolean }) {
  const label = hasKey ? 'Key configured' : 'No key';
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={classNames(
        'size-2.5 shrink-0 rounded-full',
        !hasKey && 'bg-line-strong',
        hasKey && (isTested ? 'bg-good' : 'bg-info'),
      )}
    />
  );
}
