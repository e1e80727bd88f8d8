import { classNames } from '#lib/ui/class-names.js';
import type { Handle } from './panel-frame.js';
import type { DragProps } from './use-panel-frame.js';

// The edges stay clear of the corners.
const HANDLES: Record<Handle, string> = {
  n: 'inset-x-3.5 top-0 h-[5px] cursor-ns-resize',
  s: 'inset-x-3.5 bottom-0 h-[5px] cursor-ns-resize',
  e: 'inset-y-3.5 right-0 w-[5px] cursor-ew-resize',
  w: 'inset-y-3.5 left-0 w-[5px] cursor-ew-resize',
  ne: 'top-0 right-0 size-3.5 cursor-nesw-resize',
  nw: 'top-0 left-0 size-3.5 cursor-nwse-resize',
  se: 'right-0 bottom-0 size-3.5 cursor-nwse-resize',
  sw: 'bottom-0 left-0 size-3.5 cursor-nesw-resize',
};

export function ResizeHandles({ resizeProps }: { resizeProps: (handle: Handle) => DragProps }) {
  return (Object.keys(HANDLES) as Handle[]).map((handle) => (
    <div
      key={handle}
      data-resize={handle}
      className={classNames('absolute touch-none', HANDLES[handle])}
      {...resizeProps(handle)}
    >
      {handle === 'se' && (
        <svg aria-hidden viewBox="0 0 14 14" className="size-full fill-none stroke-ink-faint">
          <path d="M12 5 5 12M12 9 9 12" />
        </svg>
      )}
    </div>
  ));
}
