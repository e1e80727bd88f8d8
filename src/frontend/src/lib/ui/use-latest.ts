import { type RefObject, useEffect, useRef } from 'react';

/** What was drawn last, for effects and listeners that must not begin anew with each change of it. */
export function useLatest<Value>(value: Value): RefObject<Value> {
  const latest = useRef(value);
  useEffect(() => {
    latest.current = value;
  });
  return latest;
}
