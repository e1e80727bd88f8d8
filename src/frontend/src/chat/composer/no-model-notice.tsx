import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import { raise } from '#lib/window/window-events.js';

/** Before the first message, rather than as its failure. */
export function NoModelNotice() {
  return (
    <Notice
      tone="warning"
      action={
        <Button size="small" onClick={() => raise('kestrelbay:open-api-providers')}>
          Add an API key
        </Button>
      }
    >
      No model can answer yet: it takes an API key of one provider.
    </Notice>
  );
}
