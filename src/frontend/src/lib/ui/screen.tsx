import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from '../class-names.js';
import { IconButton } from './button.js';
import { useRoomForPanel } from './room-for-panel.js';

type ScreenProps = {
  title: string;
  description?: ReactNode;
  onBack?: () => void;
  /** Where the way back leads, when that is not plain. */
  backLabel?: string;
  actions?: ReactNode;
  /** Forms and texts read better narrow; tables and galleries take the whole width. */
  isWide?: boolean;
  /** For content that fills the window and scrolls in parts of its own, such as a list beside its detail. */
  isFilled?: boolean;
  children: ReactNode;
};

/** The frame of every screen but the canvas: heading, way back, actions, scrolling content. */
export function Screen({
  title,
  description,
  onBack,
  backLabel = 'Back',
  actions,
  isWide,
  isFilled,
  children,
}: ScreenProps) {
  const roomForPanel = useRoomForPanel();
  return (
    <main
      className={classNames('relative h-full', !isFilled && 'overflow-y-auto')}
      style={{ paddingRight: isFilled ? 0 : roomForPanel }}
    >
      <div
        className={
          isFilled
            ? 'flex h-full flex-col'
            : classNames('mx-auto flex flex-col gap-6 px-8 py-8', isWide ? 'max-w-7xl' : 'max-w-3xl')
        }
      >
        <header
          className={classNames('flex items-start gap-3', isFilled && 'border-line border-b px-6 pt-5 pb-4')}
        >
          {onBack && (
            <IconButton label={backLabel} onClick={onBack}>
              <ArrowLeft />
            </IconButton>
          )}
          <div className="min-w-0 flex-1">
            <h1 className="font-semibold text-xl">{title}</h1>
            {description && <p className="mt-1 text-ink-faint">{description}</p>}
          </div>
          {actions && <div className="flex shrink-0 items-center gap-2">{actions}</div>}
        </header>
        {isFilled ? <div className="min-h-0 flex-1">{children}</div> : children}
      </div>
    </main>
  );
}
