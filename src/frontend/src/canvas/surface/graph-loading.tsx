import { useEffect, useState } from 'react';
import { LumoraSunCanvas } from '#lib/sun/lumora-sun-canvas.js';

/** Most graphs open sooner than the sun could rise. */
const PATIENCE_MS = 400;

export function GraphLoading() {
  const [isLong, setIsLong] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setIsLong(true), PATIENCE_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <div role="status" aria-label="Opening the graph…" className="h-full">
      {isLong && <LumoraSunCanvas background="transparent" />}
    </div>
  );
}
