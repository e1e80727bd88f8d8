import { X } from 'lucide-react';
import { Dialog as Primitive } from 'radix-ui';
import { type ComponentProps, type ReactNode, useCallback, useEffect, useState } from 'react';
import { IconButton } from './button.js';
import { classNames } from './class-names.js';
import { Notice } from './notice.js';
import { Subject } from './subject.js';

const WIDTHS = { small: 'max-w-md', normal: 'max-w-xl', large: 'max-w-4xl' };

type DialogProps = {
  title: string;
  /** Beside the title. */
  badge?: ReactNode;
  description?: string;
  isOpen: boolean;
  onClose: () => void;
  closeLabel?: string;
  width?: keyof typeof WIDTHS;
  /** Only the dialog's own buttons can end it: no key, press outside or close button does. */
  mustAnswer?: boolean;
  /** The dialog comes while the user may be typing: the keyboard reaches its buttons only by the Tab key. */
  comesUnasked?: boolean;
  /** False where a slip beside the dialog would throw away something of worth. */
  closesOnPressOutside?: boolean;
  /** Why what the footer has started failed. In sight also where the rest is longer than the window. */
  failure?: string | null;
  footer?: ReactNode;
  children?: ReactNode;
};

export function Dialog({
  title,
  badge,
  description,
  isOpen,
  onClose,
  closeLabel = 'Close',
  width = 'normal',
  mustAnswer,
  comesUnasked,
  closesOnPressOutside = true,
  failure,
  footer,
  children,
}: DialogProps) {
  const stayOpen = mustAnswer ? (event: Event) => event.preventDefault() : undefined;
  const onPressOutside = (event: Event) => {
    // A press on a toast does not close the dialog: what was typed in it must outlive a message that the user sends
    // away.
    const isToast = event.target instanceof Element && event.target.closest('[data-toast]');
    if (isToast || !closesOnPressOutside) event.preventDefault();
  };
  return (
    <Primitive.Root open={isOpen} onOpenChange={(open) => !open && onClose()}>
      <Primitive.Portal>
        <Primitive.Overlay className="fixed inset-0 z-50 bg-black/60" />
        <Content
          {...(description ? {} : { 'aria-describedby': undefined })}
          onOpenAutoFocus={comesUnasked ? focusDialogItself : undefined}
          onEscapeKeyDown={stayOpen}
          onPointerDownOutside={stayOpen ?? onPressOutside}
          className={classNames(
            'fixed top-1/2 left-1/2 z-50 flex max-h-[calc(100vh-4rem)] w-[calc(100vw-4rem)] -translate-x-1/2 -translate-y-1/2 flex-col',
            'rounded-lg border border-line-strong bg-panel shadow-float',
            WIDTHS[width],
          )}
        >
          <header className="pt-5 pr-14 pb-3 pl-6">
            <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
              <Primitive.Title className="min-w-0 break-words font-semibold text-lg">{title}</Primitive.Title>
              {badge}
            </div>
            {description && (
              <Primitive.Description className="mt-1 max-h-[60vh] overflow-y-auto whitespace-pre-wrap break-words text-ink-soft [unicode-bidi:normal]">
                {description}
              </Primitive.Description>
            )}
          </header>
          {children && <div className="fades-below min-h-0 overflow-y-auto px-6 py-1">{children}</div>}
          {failure && (
            <div className="max-h-48 shrink-0 overflow-y-auto px-6 pt-4">
              <Notice tone="bad">{failure}</Notice>
            </div>
          )}
          {footer && <footer className="flex justify-end gap-2 px-6 pt-4 pb-5">{footer}</footer>}
          {/* The close button comes last, so that the keyboard begins with what the dialog is about. */}
          {!mustAnswer && (
            <IconButton label={closeLabel} size="small" className="absolute top-4 right-4" onClick={onClose}>
              <X />
            </IconButton>
          )}
        </Content>
      </Primitive.Portal>
    </Primitive.Root>
  );
}

function focusDialogItself(event: Event): void {
  event.preventDefault();
  (event.currentTarget as HTMLElement).focus();
}

/** Gives the keyboard back to the control that opened the dialog, unless something else has taken it. */
export function Content(props: ComponentProps<typeof Primitive.Content>) {
  // Read before anything in the dialog takes the focus.
  const [opener] = useState(findOpener);
  const returnFocus = useCallback(() => {
    if (document.activeElement === document.body) opener?.focus();
  }, [opener]);
  // The focus returns as soon as the dialog is gone. The event below comes a moment later, and what is typed until then
  // would be lost.
  useEffect(() => returnFocus, [returnFocus]);
  return (
    // What a dialog asks is its own matter, though it may belong to an entry of a list.
    <Subject value={undefined}>
      <Primitive.Content
        onCloseAutoFocus={(event) => {
          event.preventDefault();
          returnFocus();
        }}
        {...props}
      />
    </Subject>
  );
}

function findOpener(): HTMLElement | null {
  let opener = document.activeElement as HTMLElement | null;
  // A menu is gone when its entry has opened a dialog; the button that it belongs to is still there.
  for (let menu = opener?.closest('[role="menu"]'); menu; menu = opener?.closest('[role="menu"]')) {
    opener = document.getElementById(menu.getAttribute('aria-labelledby') ?? '');
  }
  return opener;
}
