import { Sun } from './sun.js';
import { ICON_VIEW } from './sun-views.js';

export function LumoraSunIcon({ size, isWaitingSign }: { size: number; isWaitingSign?: boolean }) {
  return (
    <span className="inline-block shrink-0" style={{ width: size, height: size }}>
      <Sun view={ICON_VIEW} isWaitingSign={isWaitingSign} />
    </span>
  );
}
