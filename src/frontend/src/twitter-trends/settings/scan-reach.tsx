/*
 * Lets the user choose what a scan reads: the feed, a search outside it, and the interests it is
 * for. The component keeps no choices of its own. The controls show what `status` says, and each
 * change is sent at once through `save`, with all of them disabled while one is being saved. For
 * the interests null stands for all, and a list for a fixed choice.
 */
import { Checkbox } from '#lib/ui/checkbox.js';
import { Choice } from '#lib/ui/choice.js';
import { Notice } from '#lib/ui/notice.js';
import { Switch } from '#lib/ui/switch.js';
import type { TwitterTrendsStatus } from '#shared/news/twitter-trends.js';
import { useScanExtent } from './use-scan-extent.js';

/** Where a scan looks, and for which interests. */
export function ScanReach({ status }: { status: TwitterTrendsStatus }) {
  const { interests, includedInterestIds, feedBasedScan, externalSearchEnabled } = status;
  // One error and one busy state serve the switches, the choice and the checkboxes alike.
  const { isSaving, error, save } = useScanExtent();
  // Null gives up the fixed choice, so interests added later take part again.
  const choose = (ids: string[] | null) => save('scan-interests', { includedInterestIds: ids });
  // With null this holds every present id, so going from 'All' to 'Choose' starts with all boxes
  // ticked. For interests a, b and c it saves [a, b, c], and unticking b then saves [a, c].
  const chosen = includedInterestIds ?? interests.map(({ id }) => id);

  return (
    <section aria-label="What a scan reads" className="flex flex-col gap-4">
      <Switch
        label="Pull from your feed"
        hint="Recommended: what the people write whom you follow."
        isOn={feedBasedScan}
        disabled={isSaving}
        onChange={(isOn) => save('scan-sources', { feedBasedScan: isOn })}
      />
      <Switch
        label="Also search outside my feed"
        hint="One more search for each interest, also among people you don't follow."
        isOn={externalSearchEnabled}
        disabled={isSaving}
        onChange={(isOn) => save('scan-sources', { externalSearchEnabled: isOn })}
      />
      {interests.length > 0 && (
        <Choice
          label="Interests:"
          options={[
            { value: 'all', label: 'All', title: 'Also those that you add later' },
            { value: 'some', label: 'Choose' },
          ]}
          value={includedInterestIds === null ? 'all' : 'some'}
          disabled={isSaving}
          onChange={(which) => choose(which === 'all' ? null : chosen)}
        />
      )}
      {includedInterestIds && (
        <div className="grid max-h-48 grid-cols-2 gap-2 overflow-y-auto">
          {interests.map(({ id, title }) => (
            <Checkbox
              key={id}
              label={title}
              isChecked={chosen.includes(id)}
              // With none chosen, a scan would take all of them.
              disabled={isSaving || (chosen.length === 1 && chosen[0] === id)}
              onChange={(isChecked) =>
                choose(isChecked ? [...chosen, id] : chosen.filter((other) => other !== id))
              }
            />
          ))}
        </div>
      )}
      {error && <Notice tone="bad">{error}</Notice>}
    </section>
  );
}
