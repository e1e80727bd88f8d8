import { ChevronDown, ChevronUp, RefreshCw, ScanSearch, X } from 'lucide-react';
import { useState } from 'react';
import { useAnswer } from '#lib/server/use-answer.js';
import { useAttempts } from '#lib/server/use-attempts.js';
import { IconButton } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { ErrorState } from '#lib/ui/states.js';
import { STORAGE_KEYS } from '#lib/window/storage.js';
import type { PayloadInspection } from '#shared/chat/payload-inspection.js';
import { useCanvasState, useController } from '../../controller/canvas-context.js';
import { CaptureAge } from './capture-age.js';
import { payloadSummaryLine } from './payload-inspection.js';
import { PayloadSections } from './payload-sections.js';
import { useDrawerHeight } from './use-drawer-height.js';

const COLLAPSED_HEIGHT = 32;
const ASK_AGAIN_MS = 3000;

/** Shows what was last sent to a model. Closed or collapsed, it only hides, so that it opens as the user has left it. */
export function PayloadInspector() {
  const { store } = useController();
  const isOpen = useCanvasState((state) => state.isInspectorOpen);
  const {
    data: inspection,
    error,
    reload,
  } = useAnswer<PayloadInspection>('/api/payload-inspector', { everyMs: ASK_AGAIN_MS, isPaused: !isOpen });
  const { attempt, isRunning } = useAttempts();
  const [isCollapsed, setIsCollapsed] = useState(true);
  const { height, edgeProps } = useDrawerHeight({
    storageKey: STORAGE_KEYS.payloadInspectorHeight,
    label: 'Height of the payload inspector',
  });

  const refresh = () => attempt('Refresh failed', reload);

  const title = (
    <>
      <ScanSearch className="size-4 shrink-0 text-sun" />
      <span className="font-medium">Payload Inspector</span>
      <span className="@max-5xl:hidden text-ink-faint text-xs">What was last sent to a model</span>
      <span className="min-w-0 flex-1 truncate whitespace-pre text-center text-ink-faint text-xs">
        {payloadSummaryLine(inspection)}
      </span>
      {isOpen && inspection?.timestamp && <CaptureAge timestamp={inspection.timestamp} />}
    </>
  );

  return (
    <aside
      aria-label="Payload Inspector"
      hidden={!isOpen}
      style={{ height: isCollapsed ? COLLAPSED_HEIGHT : height }}
      className="@container flex shrink-0 flex-col border-line-strong border-t bg-panel text-sm"
    >
      {isCollapsed ? (
        <button
          type="button"
          aria-expanded={false}
          onClick={() => {
            setIsCollapsed(false);
            void refresh();
          }}
          className="flex flex-1 items-center gap-2 px-4 text-left hover:bg-raised"
        >
          {title}
          <ChevronUp className="size-4 text-ink-faint" />
        </button>
      ) : (
        <>
          <div {...edgeProps} className="h-1 shrink-0 cursor-ns-resize touch-none hover:bg-sun" />
          <header className="flex h-9 shrink-0 items-center gap-2 border-line border-b pr-2 pl-4">
            {title}
            <IconButton label="Refresh" size="small" onClick={() => void refresh()}>
              <RefreshCw className={classNames(isRunning() && 'animate-spin')} />
            </IconButton>
            <IconButton label="Collapse" size="small" onClick={() => setIsCollapsed(true)}>
              <ChevronDown />
            </IconButton>
            <IconButton label="Close" size="small" onClick={() => store.setState({ isInspectorOpen: false })}>
              <X />
            </IconButton>
          </header>
        </>
      )}
      <div hidden={isCollapsed} className="min-h-0 flex-1 overflow-y-auto">
        {inspection?.memory || inspection?.request ? (
          <PayloadSections {...inspection} />
        ) : error ? (
          <ErrorState
            title="The last request could not be loaded"
            message={error}
            onRetry={() => void refresh()}
          />
        ) : (
          <p className="px-4 py-8 text-center text-ink-faint">
            No payload captured yet. Send a message to any LLM provider, then refresh.
          </p>
        )}
      </div>
    </aside>
  );
}
