import { classNames } from '../lib/class-names.js';

const STEPS = [1, 2, 3, 4];

export function StepDots({ current }: { current: number }) {
  return (
    <div className="flex justify-center gap-4">
      {STEPS.map((step) => (
        <span
          key={step}
          role="img"
          aria-label={`Step ${step} of ${STEPS.length}${describe(step, current)}`}
          className={classNames(
            'size-2 rounded-full transition-colors',
            step <= current ? 'bg-sun' : 'bg-line-strong',
            step === current && 'ring-2 ring-sun/50 ring-offset-3 ring-offset-ground',
          )}
        />
      ))}
    </div>
  );
}

function describe(step: number, current: number): string {
  if (step < current) return ' (completed)';
  return step === current ? ' (current)' : '';
}
