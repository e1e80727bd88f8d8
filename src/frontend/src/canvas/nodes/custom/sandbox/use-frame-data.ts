import { useRef, useState } from 'react';
import type { RuntimeData } from '../custom-node-runtime.js';

/**
 * The data that the frame is built from. What the frame has reported itself is not handed back to it: a component that
 * reports whenever it is shown would start itself anew without end.
 */
export function useFrameData(data: RuntimeData) {
  const [{ frameData, seen }, setState] = useState({ frameData: data, seen: data });
  const reports = useRef<unknown>(undefined);
  if (data !== seen) {
    // Read while drawing: the canvas draws the new data before any other state would have arrived.
    const isOwnReport = data.toolResult === reports.current && hasSameRest(data, seen);
    setState({ frameData: isOwnReport ? frameData : data, seen: data });
  }
  const noteReport = (result: unknown) => {
    reports.current = result;
  };
  return { frameData, noteReport };
}

function hasSameRest(data: RuntimeData, before: RuntimeData): boolean {
  return Object.keys({ ...before, ...data }).every(
    (key) => key === 'toolResult' || key === 'status' || data[key] === before[key],
  );
}
