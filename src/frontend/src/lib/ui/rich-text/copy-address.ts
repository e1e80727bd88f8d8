import { leadsOutside } from '#shared/values/outside-address.js';
import { copyText } from '../../window/copy-text.js';
import { showToast } from '../../window/toast.js';

/**
 * While a text is written, only a click with Ctrl follows a link. Where the desktop opens no such address, it is copied, in place
 * of a click without effect.
 */
export function copyAddress({ editable }: { editable: boolean }, event: MouseEvent): boolean {
  const isFollowed = !editable || event.ctrlKey || event.metaKey;
  const address = (event.target as Element).closest('a')?.getAttribute('href') ?? '';
  if (!isFollowed || !URL.canParse(address) || leadsOutside(address)) return false;
  event.preventDefault();
  void copyText(address).then((isCopied) =>
    showToast(isCopied ? 'This link cannot be opened from here. Its address is copied.' : 'Copy failed'),
  );
  return true;
}
