/*
 * Shows a notice that suggests an AI partnership for as long as the server's nudge status asks for
 * one. Dismissing it puts another status in place of the shown one and tells the server.
 */
import { X } from 'lucide-react';
import { sendJson } from '#lib/server/api.js';
import { saveShown, useShownAnswer } from '#lib/server/save-shown.js';
import { IconButton } from '#lib/ui/button.js';
import { Code } from '#lib/ui/code.js';
import { Notice } from '#lib/ui/notice.js';
import { getDesktopBridge } from '#lib/window/desktop-bridge.js';
import { openProfiles } from '#lib/window/open-profiles.js';
import type { PartnershipNudge } from '#shared/agents/agent-activity.js';

const LINKING = 'Under Advanced, create an AI profile, and link it with yours under Partnerships.';
/**
 * Reading and dismissing name the same path, so that the answer replaced is the one this banner
 * shows.
 */
const PATH = '/api/partnerships/nudge-status';

/** Offers an AI that comes regularly a profile of its own, until the user sends the offer away. */
export function PartnershipBanner() {
  const { data: nudge } = useShownAnswer<PartnershipNudge>(PATH);
  // Nothing is drawn before the first answer, so the banner does not flash up for those who need
  // none.
  if (!nudge?.shouldNudge) return null;

  const { recentActivityCount, recentClientIds, activeProfile } = nudge;
  // The replaced status has shouldNudge false, and by that the check above takes the banner away.
  // A failed request is swallowed without a message.
  const dismiss = () => {
    const dismissed = { shouldNudge: false, reason: 'dismissed' } as const;
    // At worst the offer comes back.
    saveShown<PartnershipNudge>(PATH, dismissed, () =>
      sendJson('POST', '/api/partnerships/nudge-dismiss'),
    ).catch(() => {});
  };

  // One request reads "1 request", while 0 and 2 take the plural. Without client ids the
  // parentheses go too, and the button needs the desktop bridge.
  return (
    <Notice
      tone="warning"
      action={
        <IconButton label="Dismiss" title="Dismiss this nudge" size="small" onClick={dismiss}>
          <X />
        </IconButton>
      }
    >
      <strong className="block font-medium text-ink">Set up an AI partnership?</strong>
      {recentActivityCount} request{recentActivityCount === 1 ? '' : 's'} from an external AI
      {recentClientIds.length > 0 && (
        <>
          {' '}
          (<Code>{recentClientIds.join(', ')}</Code>)
        </>
      )}{' '}
      hit your bridge in the last 30 days, but no partnership is configured for <Code>{activeProfile}</Code>.
      Set one up so the AI's journal entries land in its own profile (instead of yours). Choose File → User
      Profiles… → Advanced, create an AI profile there, and link it with yours under Partnerships.{' '}
      {getDesktopBridge() && (
        <button type="button" className="text-ink underline" onClick={() => void openProfiles(LINKING)}>
          Go there
        </button>
      )}
    </Notice>
  );
}
