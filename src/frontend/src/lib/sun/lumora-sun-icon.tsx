import { Sun } from './sun.js';
import { ICON_VIEW } from './sun-views.js';

export function LumoraSunIcon({ size }: { size: number }) {
  return (
    <span className="inline-block shrink-0" style={{ width: size, height: size }}>
      <Sun view={ICON_VIEW} />
    </span>
  );
}
