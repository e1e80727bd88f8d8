import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import { classNames } from '../class-names.js';
import { IconButton } from './button.js';

type ScreenProps = {
  title: string;
  description?: ReactNode;
  onBack?: () => void;
  /** Where the way back leads, when that is not plain. */
  backLabel?: string;
  actions?: ReactNode;
  /** Forms and texts read better narrow; tables and galleries take the whole width. */
  isWide?: boolean;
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
  children,
}: ScreenProps) {
  return (
    <main className="relative h-full overflow-y-auto">
      <div
        className={classNames('mx-auto flex flex-col gap-6 px-8 py-8', isWide ? 'max-w-7xl' : 'max-w-3xl')}
      >
        <header className="flex items-start gap-3">
          {onBack && (
            <IconButton label={backLabel} onClick={onBack}>
              <ArrowLeft />
            </IconButton>
          )}
          <div className="min-w-0 flex-1">
            <h1 className="font-semibold text-xl">{title}</h1>
            {description && <p className="mt-1 text-ink-faint">{description}</p>}
          </div>
          {actions && <div className="flex shrink-0 gap-2">{actions}</div>}
        </header>
        {children}
      </div>
    </main>
  );
}
