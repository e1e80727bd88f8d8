import { ArrowLeft } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { openPreviousView, useNavigation } from '../window/navigation.js';
import { IconButton } from './button.js';
import { classNames } from './class-names.js';
import { Main } from './main.js';
import { RetryNotice } from './retry-notice.js';
import { useHeldFocus } from './use-held-focus.js';

type ShownAnswer = { data: unknown; error: string | null | undefined; reload: () => unknown };

type ScreenProps = {
  title: string;
  description?: ReactNode;
  /** Where the way back leads. Without it, that is the screen that was open before. */
  onBack?: () => void;
  /** Says where the way back leads, when that is not plain. */
  backLabel?: string;
  actions?: ReactNode;
  /** What the screen shows, as `useAnswer` gives it: where newer answers cannot be had, it says so above the old ones. */
  answers?: readonly ShownAnswer[];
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
  answers = [],
  isFilled,
  children,
}: ScreenProps) {
  const outdated = answers.filter(({ data, error }) => data && error);
  const frame = useRef<HTMLElement>(null);
  useHeldFocus(frame);
  const hasPreviousView = useNavigation(
    ({ cameFrom, currentView }) => cameFrom.length > 0 && currentView !== 'home',
  );
  const goBack = onBack ?? (hasPreviousView ? openPreviousView : undefined);
  return (
    <Main
      ref={frame}
      className={classNames('@container relative h-full overflow-y-auto', !isFilled && 'fades-below')}
    >
      <div
        className={classNames(
          'flex flex-col',
          isFilled ? 'h-full' : 'mx-auto max-w-[88rem] gap-6 px-10 pt-6 pb-8',
        )}
      >
        {/* All titles stand at one edge, which is also that of the cards; the way back hangs in the margin. */}
        <header
          className={classNames(
            'relative flex flex-wrap items-start gap-3',
            isFilled && 'border-line border-b px-10 pt-6 pb-4',
          )}
        >
          {goBack && (
            <IconButton
              label={backLabel}
              size="small"
              onClick={goBack}
              className={classNames('absolute', isFilled ? 'left-2' : '-left-8')}
            >
              <ArrowLeft />
            </IconButton>
          )}
          <div className="min-w-min flex-1 basis-40">
            <h1 className="font-semibold text-xl">{title}</h1>
            {description && <p className="mt-1 text-ink-faint">{description}</p>}
          </div>
          {actions && <div className="flex max-w-full shrink-0 flex-wrap items-center gap-2">{actions}</div>}
        </header>
        {outdated[0] && (
          <div className={classNames(isFilled && 'px-10 pt-4 pb-1')}>
            <RetryNotice onRetry={() => outdated.forEach(({ reload }) => void reload())}>
              This may be out of date. {outdated[0].error}
            </RetryNotice>
          </div>
        )}
        {isFilled ? <div className="min-h-80 flex-1">{children}</div> : children}
      </div>
    </Main>
  );
}
