import { confirm } from '../window/confirm.js';

/** Closes a dialog, after asking where something that was entered would go with it. */
export async function confirmDiscard(isDirty: boolean, close: () => void, message: string): Promise<void> {
  const mayClose =
    !isDirty ||
    (await confirm({
      title: 'Discard what you entered?',
      message,
      confirmLabel: 'Discard',
      cancelLabel: 'Keep it',
      isDestructive: true,
    }));
  if (mayClose) close();
}
