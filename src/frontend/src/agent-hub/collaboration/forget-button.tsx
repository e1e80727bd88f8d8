import { Trash2 } from 'lucide-react';
import { sendJson } from '#lib/server/api.js';
import { knownAnswer, reloadAnswers } from '#lib/server/use-answer.js';
import { attempt } from '#lib/server/use-attempts.js';
import { IconButton } from '#lib/ui/button.js';
import { offerUndo } from '#lib/window/offer-undo.js';
import type { WorkingProfileAnswer } from '#shared/agents/agent-records.js';
import { isRecord } from '#shared/values/unknown-values.js';
import { PROFILE_PATH, profilePathOf } from './read-profile.js';

type ForgetButtonProps = {
  what: string;
  part: string;
  /** The item of a list, or the name of an entry. */
  item: unknown;
  profileId: string;
};

/** Takes out what agents have got wrong. It can be put back for a moment. */
export function ForgetButton({ what, part, item, profileId }: ForgetButtonProps) {
  const forget = () =>
    attempt('It was not deleted', async () => {
      const known = knownAnswer<WorkingProfileAnswer>(profilePathOf(profileId));
      const stored = known?.profile[part];
      // Lists take what comes back at their end, and objects under its name.
      const kept = isRecord(stored) ? { [String(item)]: stored[String(item)] } : [item];
      await sendJson('POST', `${PROFILE_PATH}/forget`, { part, item, profileId });
      await reloadAnswers(PROFILE_PATH);
      const restore = async () => {
        const fields = { [part]: kept };
        await sendJson('POST', `${PROFILE_PATH}/update`, { fields, profileId, _replaceObservations: true });
        await reloadAnswers(PROFILE_PATH);
      };
      offerUndo('Taken out', restore, { failure: 'It did not come back' });
    });
  return (
    <IconButton
      label="Delete"
      aria-label={`Delete ${what}`}
      size="small"
      className="opacity-0 hover:text-bad focus-visible:opacity-100 group-hover/row:opacity-100"
      onClick={forget}
    >
      <Trash2 />
    </IconButton>
  );
}
