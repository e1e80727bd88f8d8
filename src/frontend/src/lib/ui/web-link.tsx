import { Copy } from 'lucide-react';
import type { ReactNode } from 'react';
import { leadsOutside } from '#shared/values/outside-address.js';
import { copyText } from '../window/copy-text.js';
import { showToast } from '../window/toast.js';
import { IconButton } from './button.js';

type WebLinkProps = { address: string; className?: string; children: ReactNode };

/**
 * Leads to a web page outside the application. The desktop opens safe addresses only: others can be copied, in place of
 * a link that would do nothing.
 */
export function WebLink({ address, className, children }: WebLinkProps) {
  if (leadsOutside(address)) {
    return (
      <a
        href={address}
        title={address}
        target="_blank"
        rel="noopener noreferrer"
        className={
          className ?? 'text-info underline decoration-info/50 underline-offset-2 hover:decoration-info'
        }
      >
        {children}
      </a>
    );
  }
  return (
    <span title={address}>
      {children}
      <IconButton
        label="Copy address"
        size="small"
        className="-my-1 align-middle"
        onClick={async () => showToast((await copyText(address)) ? 'Copied' : 'Copy failed')}
      >
        <Copy />
      </IconButton>
    </span>
  );
}
