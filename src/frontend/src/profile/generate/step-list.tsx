import { Circle, CircleAlert, CircleCheck, LoaderCircle } from 'lucide-react';
import { useElapsed } from '#lib/work/use-elapsed.js';
import { ANALYSIS, findStep, PROFILE_GENERATION_STEPS } from './generation-steps.js';
import type { Generation } from './use-generation.js';

const LOOK_AGAIN_MS = 100;

const MARKS = {
  pending: <Circle role="img" aria-label="Pending" className="text-ink-faint" />,
  running: <LoaderCircle role="img" aria-label="Running" className="animate-spin text-info" />,
  completed: <CircleCheck role="img" aria-label="Completed" className="text-good" />,
  error: <CircleAlert role="img" aria-label="Failed" className="text-bad" />,
};

const NAME_LOOKS = {
  pending: 'text-ink-faint',
  running: 'text-ink',
  completed: 'text-ink-soft',
  error: 'text-bad',
};

/** What is being done with the user's memories, once it has begun. */
export function StepList({ generation, memories }: { generation: Generation; memories: number }) {
  const { portrait, error, hasEnded } = generation;
  const elapsedMs = useElapsed(portrait.isRunning ? portrait.startedAt : undefined, LOOK_AGAIN_MS);
  if (!portrait.isRunning && !error && !hasEnded) return null;
  const ended = error ? ANALYSIS : PROFILE_GENERATION_STEPS.length;
  const current = portrait.isRunning ? findStep(elapsedMs) : ended;
  const statusOf = (index: number) => {
    if (index !== current) return index < current ? 'completed' : 'pending';
    return portrait.isRunning ? 'running' : 'error';
  };
  return (
    <ol className="flex w-full flex-col gap-2.5">
      {PROFILE_GENERATION_STEPS.map(({ name, description, describe }, index, { length }) => {
        const status = statusOf(index);
        return (
          <li
            key={name}
            aria-current={status === 'running' ? 'step' : undefined}
            className="flex items-start gap-2.5 text-sm [&>svg]:mt-0.5 [&>svg]:size-4 [&>svg]:shrink-0"
          >
            {MARKS[status]}
            <div className="min-w-0 flex-1">
              <p className={NAME_LOOKS[status]}>{name}</p>
              {status === 'running' && <p className="text-ink-faint text-xs">{description}</p>}
              {status === 'completed' && describe && (
                <p className="text-ink-faint text-xs">{describe(memories)}</p>
              )}
              {status === 'error' && (
                <p role="alert" className="break-words text-ink-soft">
                  {error}
                </p>
              )}
            </div>
            <span className="shrink-0 text-ink-faint text-xs tabular-nums leading-5">
              Step {index + 1}/{length}
            </span>
          </li>
        );
      })}
    </ol>
  );
}
