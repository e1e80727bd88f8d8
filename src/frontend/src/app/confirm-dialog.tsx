import { useState } from 'react';
import { Button } from '../lib/ui/button.js';
import { Dialog } from '../lib/ui/dialog.js';
import { useWindowEvent, type WindowEvents } from '../lib/window-events.js';

type Request = WindowEvents['kestrelbay:confirm'];

/** The one yes-or-no question at a time; a newer one replaces the one that is open. */
export function useConfirm() {
  const [request, setRequest] = useState<Request | null>(null);
  useWindowEvent('kestrelbay:confirm', (detail) => setRequest(detail ?? {}));

  const close = () => setRequest(null);
  const confirm = () => {
    // In this order, because confirming one thing may raise the next question.
    close();
    request?.onConfirm?.();
  };

  const dialog = request && (
    <Dialog
      isOpen
      mustAnswer
      width="small"
      title="Please confirm"
      description={String(request.message ?? '') || 'Are you sure?'}
      onClose={close}
      footer={
        <>
          <Button onClick={close}>Cancel</Button>
          <Button look="danger" onClick={confirm}>
            {typeof request.confirmLabel === 'string' ? request.confirmLabel : 'Delete'}
          </Button>
        </>
      }
    />
  );
  return { isOpen: request !== null, dialog };
}
