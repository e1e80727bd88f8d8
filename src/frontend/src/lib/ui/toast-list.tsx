/*
 * Shows the current messages in one of four places in the window, each with a button to dismiss it
 * and, where it has one, a button for its action. The messages come from `useToasts` and leave
 * through `dismissToast`; this code keeps no copy. The undo key and the action buttons share
 * `act`, so both dismiss the message and run its action.
 */
import { CircleCheck, TriangleAlert, X } from 'lucide-react';
import { useRef } from 'react';
import { dismissToast, type Toast, useToasts } from '../window/toast.js';
import { Button, IconButton } from './button.js';
import { classNames } from './class-names.js';
import { useRoomForPanel } from './room-for-panel.js';
import { useFreePlace } from './use-free-place.js';
import { useUndoKey } from './use-undo-key.js';

/**
 * The label of each mark puts into words what the colour says. `info` has no mark, and a message
 * without a type gets neither mark nor coloured edge.
 */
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

/**
 * The frame is a flex row, so `items-` chooses top or bottom and `justify-` the side. It lets
 * clicks through to what lies beneath; the messages themselves catch them.
 */
const FRAMES = {
  right: 'items-end justify-end',
  middle: 'items-end justify-center',
  left: 'items-end justify-start',
  top: 'items-start justify-center',
};

export function ToastList() {
  const toasts = useToasts();
  const roomForPanel = useRoomForPanel();
  // Where several messages can undo something, the last in the list has the key, and it alone
  // shows the hint. Once it is gone, the one before it takes over.
  const undoable = toasts.findLast(({ action }) => action?.isUndo);
  useUndoKey(undoable ? () => act(undoable) : null);
  // The element stays in place without messages too: screen readers announce a status region more
  // reliably when it exists before its text does.
  const list = useRef<HTMLDivElement>(null);
  const place = useFreePlace(list, toasts.length > 0);
  return (
    <div
      // Messages stand beside the assistant's panel, where the user may be writing.
      style={{ marginRight: roomForPanel }}
      // Above the button that sends a message or below a screen's bar, and below the buttons of an open dialog.
      className={classNames(
        'pointer-events-none fixed inset-x-4 top-32 bottom-18 z-60 flex in-[:has([role=dialog][data-state=open])]:bottom-4',
        FRAMES[place],
      )}
    >
      <div ref={list} role="status" className="flex w-80 max-w-full flex-col gap-2">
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
                {/* However long it is, its buttons stay within the window. */}
                <p className="max-h-40 overflow-y-auto whitespace-pre-line break-words text-sm">{message}</p>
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
    </div>
  );
}

function act({ id, action }: Toast): void {
  // Dismissing comes first, so it is done even where the action throws.
  dismissToast(id);
  action?.onClick();
}
