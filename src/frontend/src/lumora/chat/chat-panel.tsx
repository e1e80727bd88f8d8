/*
 * Puts the chat panel together: header, messages or finder, composer and resize handles, in a
 * fixed box placed by `frame`. The frame and its drag handlers come from outside, the conversation
 * from its store. Only the middle part sits inside the boundary, so a conversation that fails to
 * render leaves the header and composer usable. The panel is a dialog that is not modal, so the
 * screen below stays in use.
 */
import { type KeyboardEvent, useEffect } from 'react';
import { useSettings } from '#lib/settings/settings.js';
import { useProviderAvailability } from '#lib/settings/use-provider-availability.js';
import { Boundary } from '#lib/ui/boundary.js';
import { classNames } from '#lib/ui/class-names.js';
import { useTellPlace } from '#lib/ui/room-for-panel.js';
import { ErrorState } from '#lib/ui/states.js';
import { raise } from '#lib/window/window-events.js';
import { CLOUD_PROVIDERS } from '#shared/models/catalog.js';
import { ChatHeader } from './chat-header.js';
import { Composer } from './composer/composer.js';
import { useConversation } from './conversation/lumora-conversation.js';
import { ResizeHandles } from './frame/resize-handles.js';
import type { usePanelFrame } from './frame/use-panel-frame.js';
import { ChatFinder } from './messages/chat-finder.js';
import { MessageList } from './messages/message-list.js';
import { closeLumoraChat, keepLumoraChat } from './panel-open.js';
import { useIsCaptured } from './use-is-captured.js';
import { usePanelFocus } from './use-panel-focus.js';

export function ChatPanel({ frame, moveProps, resizeProps, reset }: ReturnType<typeof usePanelFrame>) {
  const { data: settings } = useSettings();
  // Nobody is told to add a key as long as it is not known that there is none.
  const hasKey = !settings || CLOUD_PROVIDERS.some((provider) => settings.apiKeys[provider]);
  const { lumora } = useProviderAvailability();
  // Serves as the key of the boundary. A new id mounts it afresh, which clears a failure, so one
  // broken conversation does not block the next.
  const conversationId = useConversation((conversation) => conversation.conversationId);
  const isFinderShown = useConversation((conversation) => conversation.isFinderShown);
  // Hides the panel by style and lets clicks through instead of unmounting it, so what its parts
  // hold is still there afterwards.
  const isCaptured = useIsCaptured();
  // The panel can hold the focus itself thanks to its tabIndex of -1, and `handleKey` relies on
  // that to notice typing that is aimed at no field.
  const ref = usePanelFocus();
  useTellPlace(frame);
  // The empty list of dependencies ties this to the panel being mounted, not to each change in the
  // conversation.
  useEffect(() => raise('kestrelbay:request-view-context-republish'), []);

  return (
    <div
      ref={ref}
      role="dialog"
      aria-modal={false}
      aria-label="Lumora global chat"
      tabIndex={-1}
      onKeyDown={handleKey}
      onFocus={keepLumoraChat}
      style={{ left: frame.x, top: frame.y, width: frame.w, height: frame.h }}
      className={classNames(
        // Below the menus of the navigation bar.
        'fixed z-30 flex flex-col overflow-hidden rounded-lg border border-line-strong bg-panel shadow-float outline-none',
        isCaptured && 'pointer-events-none opacity-0',
      )}
    >
      <ChatHeader moveProps={moveProps} onReset={reset} />
      <Boundary
        key={conversationId}
        renderFailure={() => (
          <div className="min-h-0 flex-1">
            <ErrorState
              title="This conversation cannot be shown"
              message="What was said is still on your disk. A new conversation works as usual."
            />
          </div>
        )}
      >
        {isFinderShown ? <ChatFinder /> : <MessageList />}
      </Boundary>
      <Composer isAwake={hasKey || lumora} />
      <ResizeHandles resizeProps={resizeProps} />
    </div>
  );
}

/**
 * Keeps plain keys inside the panel, closes it on Escape and sends typing to the text field.
 * Printable keys have a name of one character, so "a" moves the focus but "Enter" does not. That
 * happens on key down, before the character is inserted, so the first letter lands in the field.
 * It applies only when the panel itself has the focus, not a control in it.
 */
function handleKey(event: KeyboardEvent<HTMLElement>): void {
  const { key, ctrlKey, metaKey, altKey, target, currentTarget } = event;
  // Must come before the event is stopped, so that shortcuts such as Ctrl+H still get out of the
  // panel. Shift is not among them, so capitals count as typing.
  if (ctrlKey || metaKey || altKey) return;
  // The screen below has keys of its own, such as Delete.
  event.stopPropagation();
  // A part of the panel that has used Escape for itself can prevent the default, and the panel
  // then stays open.
  if (key === 'Escape' && !event.defaultPrevented) closeLumoraChat();
  // Who has just opened the panel can write at once.
  if (key.length === 1 && target === currentTarget) currentTarget.querySelector('textarea')?.focus();
}
