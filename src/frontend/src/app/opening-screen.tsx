import { LumoraSunCanvas } from '#lib/sun/lumora-sun-canvas.js';

/** Covers the window while a project opens. Most open faster than it appears. */
export function OpeningScreen() {
  return (
    <div
      role="status"
      aria-label="Opening your studio…"
      className="covers-window z-50 bg-ground transition-opacity delay-150 starting:opacity-0"
    >
      <LumoraSunCanvas background="transparent" />
    </div>
  );
}
