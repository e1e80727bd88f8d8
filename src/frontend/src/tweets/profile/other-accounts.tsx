/*
 * Compares the handle in the form with the accounts that the server names, and offers those as
 * buttons while none matches. A choice goes to the parent through onChoose; once it comes back as
 * handle, it matches and the notice disappears.
 */
import { useAnswer } from '#lib/server/use-answer.js';
import { Button } from '#lib/ui/button.js';
import { Notice } from '#lib/ui/notice.js';
import type { OtherAccounts as OtherAccountsAnswer } from '#shared/writing/tweet-drafts.js';
import { TWEET_DRAFTS } from '../use-tweets-profile.js';

type OtherAccountsProps = { handle: string; onChoose: (handle: string) => void };

/** Says that no imported tweet is used while the handle is that of none of their accounts, and offers these. */
export function OtherAccounts({ handle, onChoose }: OtherAccountsProps) {
  const { data } = useAnswer<OtherAccountsAnswer>(`${TWEET_DRAFTS}/other-accounts`);
  const handles = (data?.accounts ?? []).map((name) => `@${name}`);
  // The list is also empty until the answer arrives, so the notice does not flash up meanwhile.
  if (handles.length === 0 || handles.includes(handle)) return null;
  return (
    <Notice tone="info">
      Drafts and the tone profile use none of your imported tweets until the handle says for which of these
      accounts you draft.
      <span className="mt-2 flex flex-wrap gap-2">
        {handles.map((other) => (
          <Button key={other} size="small" onClick={() => onChoose(other)}>
            {other}
          </Button>
        ))}
      </span>
    </Notice>
  );
}
