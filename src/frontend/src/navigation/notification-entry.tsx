/*
 * Renders one notice of the notification list in one of two forms. A pinned notice with actions is
 * a plain box with a button for each action; any other is itself one large button that closes and,
 * if it has a target, leads to a screen. Both forms share Body for icon, title, message and age.
 * Nothing is stored here: closing and changing the view are left to the callbacks.
 */
import { Download, Pin } from 'lucide-react';
import type { ReactNode } from 'react';
import { explainReason } from '#lib/server/explain-failure.js';
import { forgetOutdated } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { classNames } from '#lib/ui/class-names.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { formatAgo } from '#lib/words/format-times.js';
import { nameModelsIn } from '#lib/words/model-names.js';
import type { AppNotification } from '#shared/jobs/notifications.js';
import { explainTitle, notificationStyle } from './notifications.js';

type NotificationEntryProps = {
  notification: AppNotification;
  /**
   * Gives the raised background and, unless the notice is pinned, the coloured dot.
   */
  isNew: boolean;
  /**
   * Place in the list from 0, which staggers the entrance by 30 ms each: position 3 starts after
   * 90 ms.
   */
  position: number;
  onClose: () => void;
  onViewChange: (view: string) => void;
};

/** One notice: a button as a whole, unless it is pinned and brings buttons of its own. */
export function NotificationEntry({
  notification,
  isNew,
  position,
  onClose,
  onViewChange,
}: NotificationEntryProps) {
  const { pinned, actions, targetView, type } = notification;
  // Common to both forms, so a notice looks the same whether it is a box or a button.
  const look = classNames('flex w-full gap-3 rounded-md p-2.5 text-left', isNew && 'bg-raised');

  const runAction = (action: string) => {
    // The id alone is not enough: install counts only on an update notice. It leaves the entry
    // open, whereas "later" closes it. Any new action id needs its own branch here.
    if (action === 'install' && type === 'update_available') {
      // The download page opens outside; when that fails there is nothing to undo here.
      void getDesktopBridge()
        ?.installUpdate()
        .catch(() => {});
    }
    if (action === 'later') onClose();
  };

  // Buttons must not be nested in HTML, which is why a notice with actions is a div. Being pinned
  // is not sufficient: a pinned notice with an empty action list still becomes one large button.
  return (
    <li className="fill-mode-backwards animate-appear" style={{ animationDelay: `${position * 30}ms` }}>
      {pinned && actions.length > 0 ? (
        <div className={look}>
          <Body notification={notification} isNew={isNew}>
            <div className="mt-2 flex gap-2">
              {actions.map(({ id, label, primary }) => (
                <Button
                  key={id}
                  size="small"
                  look={primary ? 'primary' : 'secondary'}
                  onClick={() => runAction(id)}
                >
                  {primary && id === 'install' && <Download />}
                  {label}
                </Button>
              ))}
            </div>
          </Body>
        </div>
      ) : (
        <button
          type="button"
          className={classNames(look, 'hover:bg-line')}
          onClick={() => {
            // The change of view comes last, so the notice is closed and outdated answers are
            // dropped before the next screen is asked for.
            onClose();
            forgetOutdated();
            // A notice without a target is merely closed. Whether the named screen exists is
            // checked by the bar, in the callback it passes down.
            if (targetView) onViewChange(targetView);
          }}
        >
          <Body notification={notification} isNew={isNew} />
        </button>
      )}
    </li>
  );
}

/**
 * The children are the action buttons; the large-button form passes none.
 */
type BodyProps = Pick<NotificationEntryProps, 'notification' | 'isNew'> & { children?: ReactNode };

/**
 * Built from spans, some displayed as blocks, because a button may contain only phrasing content.
 * A missing message is treated as empty text, and the message is explained before model names are
 * replaced in it.
 */
function Body({ notification, isNew, children }: BodyProps) {
  // The type decides both. The colour is a text colour, which the dot for new notices takes over
  // as its background through bg-current.
  const { icon: Icon, colour } = notificationStyle(notification.type);
  return (
    <>
      <Icon className={classNames('mt-0.5 size-4 shrink-0', colour)} />
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-1.5 font-medium text-sm">
          {notification.pinned && <Pin aria-label="Pinned" className="size-3 text-ink-faint" />}
          <span className="min-w-0">
            {notification.title}{' '}
            <span className="font-normal text-ink-faint text-xs">{explainTitle(notification.title)}</span>
          </span>
          {isNew && !notification.pinned && (
            <span
              role="img"
              aria-label="New"
              className={classNames('ml-auto size-1.5 shrink-0 rounded-full bg-current', colour)}
            />
          )}
        </span>
        <span className="block break-words text-ink-soft text-xs">
          {nameModelsIn(explainReason(notification.message ?? ''))}
        </span>
        <span className="block text-ink-faint text-xs">{formatAgo(notification.createdAt)}</span>
        {children}
      </span>
    </>
  );
}
