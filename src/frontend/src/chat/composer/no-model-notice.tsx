import { KeyNotice } from '#lib/settings/key-notice.js';

export function NoModelNotice() {
  return <KeyNotice>No model can answer yet: it takes an API key of one provider.</KeyNotice>;
}
