import { type ReactNode, useId } from 'react';
import { classNames } from './class-names.js';
import { usePaneWidth } from './use-pane-width.js';

type SplitProps = {
  /** Under this name the width is remembered. */
  name: string;
  /** What the side pane holds, as in "Folders". */
  label: string;
  side: ReactNode;
  main: ReactNode;
  /** Where the side pane stands at the right. */
  isAtEnd?: boolean;
  startWidth?: number;
  minWidth?: number;
  maxWidth?: number;
  /** Where there is no room for two panes: the one that is shown. The other stays as it is, out of sight. */
  only?: 'side' | 'main';
};

/** Two panes with a line between them that is dragged, or moved with the arrow keys. Enter puts it back. */
export function Split({
  name,
  label,
  side,
  main,
  isAtEnd = false,
  startWidth = 320,
  minWidth = 200,
  maxWidth = 640,
  only,
}: SplitProps) {
  const id = useId();
  const { width, pane, line } = usePaneWidth({ name, startWidth, minWidth, maxWidth, isAtEnd });
  const hidden = 'invisible absolute inset-0';
  const panes = [
    <div
      key="side"
      ref={pane}
      id={id}
      style={only ? undefined : { width }}
      className={classNames(
        'flex min-h-0 min-w-0 flex-col',
        only === 'side' ? 'flex-1' : only === 'main' ? hidden : 'max-w-[calc(100%-20rem)] shrink-0',
      )}
    >
      {side}
    </div>,
    !only && (
      // biome-ignore lint/a11y/useSemanticElements: a line that can be moved is more than a rule
      <div
        key="line"
        role="separator"
        tabIndex={0}
        aria-label={`Width of ${label}`}
        aria-controls={id}
        aria-orientation="vertical"
        aria-valuenow={width}
        aria-valuemin={minWidth}
        aria-valuemax={maxWidth}
        {...line}
        className="relative z-10 w-px shrink-0 cursor-col-resize touch-none bg-line transition-colors after:absolute after:inset-y-0 after:-inset-x-1 hover:bg-sun active:bg-sun"
      />
    ),
    <div key="main" className={classNames('flex min-h-0 min-w-0 flex-1 flex-col', only === 'side' && hidden)}>
      {main}
    </div>,
  ];
  return <div className="relative flex h-full min-h-0">{isAtEnd ? panes.reverse() : panes}</div>;
}
