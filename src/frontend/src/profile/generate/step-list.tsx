import { Circle, CircleAlert, CircleCheck, LoaderCircle } from 'lucide-react';
import { classNames } from '../../lib/class-names.js';
import { TextBox } from '../text-box.js';
import { type GenerationStep, PROFILE_GENERATION_STEPS } from './generation-steps.js';
import type { StepState } from './use-generation.js';

const MARKS = {
  pending: <Circle role="img" aria-label="Pending" className="text-ink-faint" />,
  running: <LoaderCircle role="img" aria-label="Running" className="animate-spin text-info" />,
  completed: <CircleCheck role="img" aria-label="Completed" className="text-good" />,
  error: <CircleAlert role="img" aria-label="Failed" className="text-bad" />,
};

const NAME_LOOKS = {
  pending: 'text-ink-soft',
  running: 'text-info',
  completed: 'text-good',
  error: 'text-bad',
};

type StepListProps = {
  states: Partial<Record<GenerationStep['id'], StepState>>;
  /** What the model was told, once that is known. */
  rawData: string;
};

export function StepList({ states, rawData }: StepListProps) {
  if (Object.keys(states).length === 0) {
    return (
      <p className="text-ink-faint text-sm">{PROFILE_GENERATION_STEPS.map(({ name }) => name).join(' → ')}</p>
    );
  }
  return (
    <ol className="flex flex-col gap-1">
      {PROFILE_GENERATION_STEPS.map(({ id, name, description }, index, { length }) => {
        const { status, details } = states[id] ?? { status: 'pending' };
        return (
          <li
            key={id}
            aria-current={status === 'running' ? 'step' : undefined}
            className={classNames(
              'rounded-md border px-3 py-1',
              status === 'running' ? 'border-info/50 bg-info/10' : 'border-transparent',
            )}
          >
            <div className="flex items-start gap-3 [&>svg]:mt-0.5 [&>svg]:size-4 [&>svg]:shrink-0">
              {MARKS[status]}
              <div className="flex min-w-0 flex-1 flex-wrap gap-x-3 text-sm">
                <p className={classNames('font-medium', NAME_LOOKS[status])}>{name}</p>
                {status === 'running' && <p className="text-ink-faint">{description}</p>}
                {details && (
                  <p
                    role={status === 'error' ? 'alert' : undefined}
                    className={classNames('break-words', status === 'error' ? 'text-bad' : 'text-ink-soft')}
                  >
                    {details}
                  </p>
                )}
              </div>
              <span className="shrink-0 text-ink-faint text-xs tabular-nums leading-5">
                Step {index + 1}/{length}
              </span>
            </div>
            {id === 'analyze' && rawData && (
              <div className="mt-3 ml-7">
                <p className="mb-1 text-ink-soft text-xs">Raw Data Packet Sent to LLM:</p>
                <TextBox label="Raw data packet" text={rawData} isSmall isMono />
              </div>
            )}
          </li>
        );
      })}
    </ol>
  );
}
