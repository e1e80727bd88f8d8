import { classNames } from '../class-names.js';
import { Sun } from './sun.js';
import { ICON_VIEW } from './sun-views.js';

export function LumoraSunIcon({ size = 48, className }: { size?: number; className?: string }) {
  return (
    <span className={classNames('inline-block shrink-0', className)} style={{ width: size, height: size }}>
      <Sun view={ICON_VIEW} />
    </span>
  );
}
