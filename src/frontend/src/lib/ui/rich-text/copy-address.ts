import { leadsOutside } from '#shared/values/outside-address.js';
import { copyText } from '../../window/copy-text.js';
import { showToast } from '../../window/toast.js';

/** With Ctrl, a click follows a link. Where the desktop opens no such address, it can be copied, in place of a click without effect. */
export function copyAddress(_view: unknown, event: MouseEvent): boolean {
  const address = (event.target as Element).closest('a')?.getAttribute('href') ?? '';
  if (!(event.ctrlKey || event.metaKey) || !URL.canParse(address) || leadsOutside(address)) return false;
  event.preventDefault();
  void copyText(address).then((isCopied) =>
    showToast(isCopied ? 'This link opens in another program. Its address is copied.' : 'Copy failed'),
  );
  return true;
}
