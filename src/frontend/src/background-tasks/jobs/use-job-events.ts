import { useRef } from 'react';
import { useTopic } from '#lib/window/window-topics.js';
import type { JobStreamEvent } from '#shared/jobs/jobs.js';

type Options = {
  /** With `isFirst`, the job tells all that it has written once more, and this takes the place of what is known. */
  onEvent: (event: JobStreamEvent, isFirst: boolean) => void;
  onBreak?: () => void;
};

/** Hears what happens to a job, and first what has happened to it so far. */
export function useJobEvents(id: string | null, { onEvent, onBreak }: Options): void {
  const isFirst = useRef(false);
  useTopic(id ? `jobs/${id}` : null, {
    onStart() {
      isFirst.current = true;
    },
    onEvent(event) {
      onEvent(event, isFirst.current);
      isFirst.current = false;
    },
    onBreak,
  });
}
