import { useReactFlow } from '@xyflow/react';
import { FIT_OPTIONS } from './start-viewport.js';

/** Moves the view so that it holds the whole graph. */
export function useShowAll(): () => void {
  const { fitView } = useReactFlow();
  return () => void fitView({ ...FIT_OPTIONS, duration: 300 });
}
