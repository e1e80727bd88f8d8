import { Circle, CircleAlert, CircleDashed } from 'lucide-react';

/** `ended`: it ought to run. */
export type ServerState = 'running' | 'starting' | 'ended' | 'off';

/** The same sign for the same state, whoever the server belongs to. */
export function StateMark({ state }: { state: ServerState }) {
  if (state === 'running') return <Circle aria-hidden className="fill-current text-good" />;
  if (state === 'starting') return <CircleDashed aria-hidden className="text-sun" />;
  if (state === 'ended') return <CircleAlert aria-hidden className="text-bad" />;
  return <Circle aria-hidden className="text-ink-faint" />;
}
