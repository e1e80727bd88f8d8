import { Sun } from './sun.js';
import { LARGE_VIEW } from './sun-views.js';

type LumoraSunCanvasProps = {
  /** Pixels. Without either, the sun takes most of the window. */
  width?: number;
  height?: number;
  background?: string;
};

const MISSING_SIDE = 220;

/** The sun as waiting sign, centred in its parent. */
export function LumoraSunCanvas({ width, height, background = '#0f172a' }: LumoraSunCanvasProps) {
  const size =
    width === undefined && height === undefined
      ? { width: 'min(80vw, 1200px)', height: 'min(80vh, 1200px)' }
      : { width: width ?? MISSING_SIDE, height: height ?? MISSING_SIDE };
  return (
    <div className="flex size-full items-center justify-center" style={{ background }}>
      <div className="shrink-0" style={size}>
        <Sun view={LARGE_VIEW} isWaitingSign />
      </div>
    </div>
  );
}
