import type { ReactNode } from 'react';
import { type CloudProvider, MAKERS } from '#shared/models/catalog.js';
import { Button } from '../ui/button.js';
import { Notice } from '../ui/notice.js';
import { raise } from '../window/window-events.js';
import { useProviderAvailability } from './use-provider-availability.js';

/** Says that a key is missing before the user begins, rather than as the failure of what they have begun. */
export function KeyNotice({ children }: { children: ReactNode }) {
  return (
    <Notice
      tone="warning"
      action={
        <Button size="small" onClick={() => raise('kestrelbay:open-api-providers')}>
          Add an API key
        </Button>
      }
    >
      {children}
    </Notice>
  );
}

/** For what only the models of one provider do here. There is nothing to see once it has a key. */
export function ProviderKeyNotice({ provider }: { provider: CloudProvider }) {
  const availability = useProviderAvailability();
  if (!availability.loaded || availability[provider]) return null;
  return <KeyNotice>This takes an API key of {MAKERS[provider]}.</KeyNotice>;
}
