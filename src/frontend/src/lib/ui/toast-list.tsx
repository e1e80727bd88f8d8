import { CircleCheck, TriangleAlert, X } from 'lucide-react';
import { dismissToast, type Toast, useToasts } from '../window/toast.js';
import { Button, IconButton } from './button.js';
import { classNames } from './class-names.js';
import { useRoomForPanel } from './room-for-panel.js';
import { useUndoKey } from './use-undo-key.js';

const TYPES = {
  success: {
    edge: 'border-l-good',
    mark: <CircleCheck role="img" aria-label="Done" className="text-good" />,
  },
  warning: {
    edge: 'border-l-sun',
    mark: <TriangleAlert role="img" aria-label="Not all of it" className="text-sun" />,
  },
  error: {
    edge: 'border-l-bad',
    mark: <TriangleAlert role="img" aria-label="Failed" className="text-bad" />,
  },
  info: { edge: 'border-l-info', mark: null },
};

export function ToastList() {
  const toasts = useToasts();
  const roomForPanel = useRoomForPanel();
  const undoable = toasts.findLast(({ action }) => action?.isUndo);
  useUndoKey(undoable ? () => act(undoable) : null);
  return (
    <div
      role="status"
      // Messages stand beside the assistant's panel, where the user may be writing.
      style={{ marginRight: roomForPanel }}
      // Above the button that sends a message, and below those of an open dialog.
      className="pointer-events-none fixed right-4 bottom-18 z-60 in-[:has([role=dialog][data-state=open])]:bottom-4 flex w-80 max-w-[calc(100vw-2rem)] flex-col gap-2"
    >
      {toasts.map((toast) => {
        const { id, message, type, action } = toast;
        return (
          <div
            key={id}
            data-toast
            className={classNames(
              'pointer-events-auto flex animate-appear items-start gap-2 rounded-md border border-line-strong border-l-4 bg-raised py-2 pr-1 pl-3 shadow-float [&>svg]:mt-1.5 [&>svg]:size-4 [&>svg]:shrink-0',
              type && TYPES[type].edge,
            )}
          >
            {type && TYPES[type].mark}
            <div className="min-w-0 flex-1 py-0.5">
              <p className="whitespace-pre-line break-words text-sm">{message}</p>
              {toast === undoable && <kbd className="font-sans text-ink-faint text-xs">Ctrl+Z</kbd>}
            </div>
            {action && (
              <Button look="quiet" size="small" className="text-sun!" onClick={() => act(toast)}>
                {action.label}
              </Button>
            )}
            <IconButton label="Dismiss" size="small" onClick={() => dismissToast(id)}>
              <X />
            </IconButton>
          </div>
        );
      })}
    </div>
  );
}

function act({ id, action }: Toast): void {
  dismissToast(id);
  action?.onClick();
}
