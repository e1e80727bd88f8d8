import { Copy } from 'lucide-react';
import type { ReactNode } from 'react';
import { copyText } from '../copy-text.js';
import { showToast } from '../toast.js';
import { IconButton } from './button.js';

type WebLinkProps = { address: string; title?: string; className?: string; children: ReactNode };

/**
 * Leads to a web page outside the application. The desktop opens safe addresses only: others can be copied, in place of
 * a link that would do nothing.
 */
export function WebLink({ address, title = address, className, children }: WebLinkProps) {
  if (isSafeAddress(address)) {
    return (
      <a
        href={address}
        title={title}
        target="_blank"
        rel="noopener noreferrer"
        className={className ?? 'text-info hover:underline'}
      >
        {children}
      </a>
    );
  }
  return (
    <span title={title}>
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

export function isSafeAddress(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, username, password } = new URL(address);
  return protocol === 'https:' && !username && !password;
}
