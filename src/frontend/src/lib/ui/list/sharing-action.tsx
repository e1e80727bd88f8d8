import { Lock, LockOpen } from 'lucide-react';
import { showToast } from '../../window/toast.js';
import type { RowAction } from './row-actions.js';

/** Explains the lock. The word "private" alone would be taken for a promise that no chat hears of the thing. */
export const KEPT = 'Kept from other programs; your own chats still know it';

const TOAST_MS = 6000;

type SharingActionProps = {
  isShared: boolean;
  /** Answers whether the change is stored. */
  share: (isShared: boolean) => Promise<boolean>;
  /** The title of the thing, where a screen reader needs it to tell one row from the next. */
  title?: string;
};

/** Keeps a thing from programs outside, or shares it with them again. */
export function sharingAction({ isShared, share, title }: SharingActionProps): RowAction {
  const label = isShared ? 'Keep from other programs' : 'Share with other programs';
  return {
    label,
    name: title && `${label}: ${title}`,
    icon: isShared ? <Lock /> : <LockOpen />,
    async onSelect() {
      if ((await share(!isShared)) && isShared) showToast(KEPT, TOAST_MS);
    },
  };
}
